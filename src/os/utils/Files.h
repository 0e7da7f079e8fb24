// Whole files read and written, folders, and names of files. Relative paths lie below the storage root. What
// lies outside the client's places can't be reached (see Paths.h), and an empty path is no file. Files of the
// bundle are read as "bundle:name".
#pragma once

#include <string>

#include "os/base/ByteStream.h"
#include "os/base/String.h"

class FileInformation;
class HashMap;

namespace Utils {

// ---- contents

/// All bytes; empty when the file is missing.
JRef<ByteStream*> readfile(const JRef<String*>& path);
/// The text without its byte-order mark; empty when the file is missing.
JRef<String*> readTxtFile(const JRef<String*>& path);
/// Replaces the whole file. The folder must exist.
bool writeTxtFile(const JRef<String*>& path, const JRef<String*>& text);
bool writeTxtFile(const JRef<String*>& path, const NSData& data);
bool appendwriteTxtFile(const JRef<String*>& path, const JRef<String*>& text);
/// Appends the bytes of a bundle file; -1 when there is none.
int readTxtFileFromBundlePath(const char* name, const JRef<ByteStream*>& into);

// ---- files and folders

bool isFileExist(const JRef<String*>& path);
/// Whether anything exists there; the record isn't touched.
bool getFileInfo(const char* path, FileInformation& unused);
/// With its missing parents; false when it was there already.
bool createFolder(const char* path);
bool deleteFile(const char* path);
bool deleteFolder(const char* path);
/// Moves or copies a whole folder; fails when the target exists.
bool copyDir(const JRef<String*>& from, const JRef<String*>& to, bool move);
bool moveFile(const JRef<String*>& from, const JRef<String*>& to);
/// Fails when the new name is taken.
bool renameFile(const JRef<String*>& from, const JRef<String*>& to);
/// Bytes; 0 when there is no file.
double getFileSizeAtPath(const std::string& path);
int getFileLineNum(const JRef<String*>& path);
int getLineNumFromJString(const JRef<String*>& text);

// ---- names

/// In lower case, without a query; empty when there is none.
JRef<String*> getFileExtByString(const JRef<String*>& path);
/// The file's name without folders, query and quotes around it.
JRef<String*> getFileShortName(const JRef<String*>& path);
/// The folder without a slash at its end.
JRef<String*> getFileDirectory(const JRef<String*>& path);
/// The path itself, or when it is taken the first free one of "(1)name", "(2)name" ...
JRef<String*> getFileName(const JRef<String*>& path);
/// Replaces the name by one that is free in the folder.
void getFileNameIfFileExist(const char* folder, const JRef<ByteStream*>& name);
/// The name that a received file can lie under, for one that its server gives: a folder takes no longer ones,
/// and no path. "download" when nothing of it will do.
std::string storableName(std::string name);
/// The local time as 14 digits, or 17 with milliseconds.
JRef<String*> getFileNameByCurrentTime(bool milliseconds);

/// The value behind name= in a line of such pairs, without quotes.
JRef<ByteStream*> getAttribute(const JRef<ByteStream*>& line, const JRef<ByteStream*>& name);
JRef<ByteStream*> getAttribute(const JRef<ByteStream*>& line, const char* name);

// ---- page files with parameters

/// A page's text with its ${name} marks replaced from the map and its first scroll element fitted to the
/// screen. Values go in as they are: who puts plain text there escapes it first.
JRef<String*> processHtmlFile(const JRef<String*>& text, const HashMap& values);
JRef<String*> readHtmlFile(const JRef<String*>& path, const HashMap& values);
/// Takes the query off a page's address and puts its pairs into the map.
void getPageParameter(JRef<String*>& address, HashMap& parameters);

/// The picture to show while the client starts: a path, or the name of a bundle picture.
JRef<String*> getStartupimgPath();
/// Those that the server has announced. Another server has its own, or none.
void forgetAnnouncedPictures();

}  // namespace Utils
