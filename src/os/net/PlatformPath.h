// What lies where on the platform's servers. Which of them is asked, OaSetInfo knows.
#pragma once

namespace PlatformPath {

inline constexpr char Services[] = "/process/";  // the first four below, which only the client asks
inline constexpr char Requests[] = "/process/c";
inline constexpr char Previews[] = "/process/filepreview";
inline constexpr char WebPages[] = "/process/w";             // adapted for embedded browsers
inline constexpr char PageImages[] = "/process/pageimage/";  // of documents that the server has converted
inline constexpr char ClientPackages[] = "/clientdownload";

}  // namespace PlatformPath
