#include "driver/ClientDriver.h"

#include "Classes/app/kestAppDelegate.h"
#include "conn/DeviceActions.h"
#include "driver/Commands.h"
#include "driver/Feeds.h"
#include "driver/SampleComponent.h"
#include "driver/ScreenContent.h"
#include "driver/ScreenViews.h"
#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "html/js/engine/JScript.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/UIApplication.h"
#include "platform/graphics/UIImage.h"
#include "platform/loop/QtLoopHost.h"
#include "platform/loop/RunLoop.h"
#include "platform/notices/UIAccelerometer.h"
#include "platform/services/OtherPrograms.h"
#include "platform/views/Display.h"
#include "view/device/location/MapServices.h"
#include "view/window/WinManagerModule.h"

using namespace Commands;

namespace {

/// The splash screen is gone by then.
constexpr double LaunchTime = 3.1;  // seconds
constexpr double ShakeTime = 0.6;
constexpr double MoveTime = 0.016;  // between two positions of a moving finger

double seconds(const JsonNode& command) {
    return number(command, "ms") / 1000;
}

RunLoop& loop() {
    return RunLoop::main();
}

void finger(UITouchPhase phase, CGPoint at, int which = 0) {
    Display::main().touch(phase, at, which);
    loop().runUntilIdle();
}

/// A caller of one of the client's sockets is accepted in one round, read in the next and answered in a
/// third.
void serveSockets() {
    for (int round = 0; round < 3; round++) loop().runUntilIdle();
}

JsonNode viewNode(const ScreenView& view) {
    JsonNode node{JsonNode::Object,
                  {},
                  {},
                  {textNode("class", view.className), textNode("tag", view.tag), textNode("id", view.id),
                   textNode("name", view.name), textNode("text", view.text), frameNode(view.frame),
                   flagNode("visible", view.visible), flagNode("focus", view.focus)}};
    if (const auto& scrolling = view.scrolling) {
        node.children.push_back(numbersNode("offset", {scrolling->offset.x, scrolling->offset.y}));
        node.children.push_back(
            numbersNode("content", {scrolling->content.width, scrolling->content.height}));
    }
    return node;
}

}  // namespace

ClientDriver::ClientDriver(const LaunchArguments& arguments) {
    QtLoopHost::install();
    loop().useManualClock();
    Utils::setDeviceAccess(true);  // nobody is there to be asked
    PaintedTexts::startRecording();
    arguments.apply();
    if (arguments.maps.empty()) MapServices::useServer(arguments.server);
    registerSampleComponents();
    OtherPrograms::shared().setBackend(std::make_shared<RecordingPrograms>());
    UIApplication& application = UIApplication::sharedApplication();
    application.setDelegate(std::make_shared<kestAppDelegate>());
    application.launch({{}, arguments.url});
    loop().step(LaunchTime);
    EventManager::getInstance()->setObserver([this](const EventObj& event) {
        events_.push_back({JsonNode::Object,
                           {},
                           {},
                           {numberNode("type", event.typeId), numberNode("from", event.sourceModule),
                            numberNode("to", event.targetModule)}});
    });
}

ClientDriver::~ClientDriver() {
    if (!hasQuit_) UIApplication::sharedApplication().terminate();
    Feeds::reset();
}

const std::map<std::string, ClientDriver::Command>& ClientDriver::commands() {
    static const std::map<std::string, Command> table = {
        {"open", &ClientDriver::open},
        {"tap", &ClientDriver::tap},
        {"press", &ClientDriver::press},
        {"drag", &ClientDriver::drag},
        {"wheel", &ClientDriver::wheel},
        {"touch", &ClientDriver::touch},
        {"type", &ClientDriver::type},
        {"key", &ClientDriver::key},
        {"wait", &ClientDriver::wait},
        {"settle", &ClientDriver::settle},
        {"rotate", &ClientDriver::rotate},
        {"shake", &ClientDriver::shake},
        {"background", &ClientDriver::background},
        {"foreground", &ClientDriver::foreground},
        {"feed", &ClientDriver::feed},
        {"script", &ClientDriver::script},
        {"gc", &ClientDriver::gc},
        {"views", &ClientDriver::views},
        {"texts", &ClientDriver::texts},
        {"pixel", &ClientDriver::pixel},
        {"picture", &ClientDriver::picture},
        {"events", &ClientDriver::events},
        {"opened", &ClientDriver::opened},
        {"quit", &ClientDriver::quit},
    };
    return table;
}

std::string ClientDriver::run(const std::string& line) {
    JsonNode answer{JsonNode::Object, {}, {}, {}};
    try {
        const auto command = JsonNode::parse(line);
        if (!command) throw std::string("this is no JSON object");
        const std::string name = text(*command, "do");
        const auto found = commands().find(name);
        if (found == commands().end()) throw "there is no command " + name;
        answer.children = (this->*found->second)(*command);
        answer.children.insert(answer.children.begin(), flagNode("ok", true));
    } catch (const std::string& error) {
        answer.children = {flagNode("ok", false), textNode("error", error)};
    }
    return answer.write();
}

ClientDriver::Members ClientDriver::open(const JsonNode& command) {
    const JRef<String*> app = newString(text(command, "app"));
    JRef<String*> address = newString(text(command, "page"));
    auto* event = new OpenPageEvent();
    Utils::getPageParameter(address, *event->params);
    const JRef<String*> file = Utils::getAbsolutionPathByappid(address, app);
    event->appId = app;
    event->isNewPage = true;
    event->sessions = new HashMap();  // as by OpenPageEvent::ofFile
    event->content = Utils::readTxtFile(file);
    event->url = Utils::getPageLocation(file);
    event->pageUrl = file;
    const bool isThere = Utils::isFileExist(file);
    EventManager::getInstance()->postEvent(ModuleWindows, event);
    loop().runUntilIdle();
    if (!isThere) throw "there is no page " + text(command, "page") + " in " + app->str();
    return {};
}

ClientDriver::Members ClientDriver::tap(const JsonNode& command) {
    finger(UITouchPhase::Began, point(command));
    finger(UITouchPhase::Ended, point(command));
    return {};
}

ClientDriver::Members ClientDriver::press(const JsonNode& command) {
    const double time = seconds(command);
    finger(UITouchPhase::Began, point(command));
    loop().step(time);
    finger(UITouchPhase::Ended, point(command));
    return {};
}

ClientDriver::Members ClientDriver::drag(const JsonNode& command) {
    const CGPoint from = point(command, "from"), to = point(command, "to");
    const double time = seconds(command);
    finger(UITouchPhase::Began, from);
    const int moves = std::max(1, static_cast<int>(time / MoveTime));
    for (int i = 1; i <= moves; i++) {
        loop().step(time / moves);
        const double share = static_cast<double>(i) / moves;
        finger(UITouchPhase::Moved, {from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * share});
    }
    finger(UITouchPhase::Ended, to);
    return {};
}

ClientDriver::Members ClientDriver::wheel(const JsonNode& command) {
    Display::main().wheel(point(command), point(command, "way"));
    loop().runUntilIdle();
    return {};
}

ClientDriver::Members ClientDriver::touch(const JsonNode& command) {
    static const std::map<std::string, UITouchPhase> phases = {{"down", UITouchPhase::Began},
                                                               {"move", UITouchPhase::Moved},
                                                               {"up", UITouchPhase::Ended},
                                                               {"cancel", UITouchPhase::Cancelled}};
    const auto phase = phases.find(text(command, "phase"));
    if (phase == phases.end()) throw "there is no phase " + text(command, "phase");
    const int which = command.find("finger") ? static_cast<int>(number(command, "finger")) : 0;
    if (phase->second == UITouchPhase::Began || command.find("x")) fingers_[which] = point(command);
    finger(phase->second, fingers_[which], which);
    return {};
}

ClientDriver::Members ClientDriver::type(const JsonNode& command) {
    if (!Display::main().typeText(text(command, "text"))) throw std::string("nothing takes the text");
    loop().runUntilIdle();
    return {};
}

ClientDriver::Members ClientDriver::key(const JsonNode& command) {
    if (!Display::main().pressKey(text(command, "name"))) throw std::string("nothing takes the key");
    loop().runUntilIdle();
    return {};
}

ClientDriver::Members ClientDriver::wait(const JsonNode& command) {
    serveSockets();
    loop().step(seconds(command));
    return {};
}

ClientDriver::Members ClientDriver::settle(const JsonNode& command) {
    serveSockets();
    if (!loop().settle(seconds(command))) throw std::string("something is still under way");
    return {};
}

ClientDriver::Members ClientDriver::rotate(const JsonNode& command) {
    const std::string to = text(command, "to");
    if (to != "landscape" && to != "portrait") throw "there is no orientation " + to;
    Display::main().setOrientation(to == "landscape" ? UIDeviceOrientationLandscapeLeft
                                                     : UIDeviceOrientationPortrait);
    loop().runUntilIdle();
    return {};
}

ClientDriver::Members ClientDriver::shake(const JsonNode&) {
    UIAccelerometer::sharedAccelerometer().shake();
    loop().step(ShakeTime);
    return {};
}

ClientDriver::Members ClientDriver::background(const JsonNode&) {
    UIApplication::sharedApplication().enterBackground();
    loop().runUntilIdle();
    return {};
}

ClientDriver::Members ClientDriver::foreground(const JsonNode&) {
    UIApplication::sharedApplication().enterForeground();
    loop().runUntilIdle();
    return {};
}

ClientDriver::Members ClientDriver::feed(const JsonNode& command) {
    if (command.children.size() < 2) throw std::string("there is nothing to feed");
    for (const JsonNode& value : command.children)
        if (value.label != "do") Feeds::feed(value);
    loop().runUntilIdle();
    return {};
}

ClientDriver::Members ClientDriver::gc(const JsonNode&) {
    JScript::collectGarbage();
    loop().runUntilIdle();
    return {};
}

ClientDriver::Members ClientDriver::script(const JsonNode& command) {
    const JRef<HtmlPage*> page = WinManagerModule::instance()->getActivePage();
    const JRef<JScript*> script = page ? page->script : nullptr;
    if (!script) throw std::string("no page with scripts is open");
    ScriptValue value, asText;
    script->callJSFunction(newString("eval"), {text(command, "code")}, &value);
    script->callJSFunction(newString("String"), {value}, &asText);
    loop().runUntilIdle();
    return {textNode("value", asText.text())};
}

ClientDriver::Members ClientDriver::views(const JsonNode&) {
    JsonNode list{JsonNode::Array, {}, "views", {}};
    for (const ScreenView& view : screenViews()) list.children.push_back(viewNode(view));
    return {list};
}

ClientDriver::Members ClientDriver::texts(const JsonNode&) {
    JsonNode list{JsonNode::Array, {}, "texts", {}};
    for (const PaintedText& painted : screenTexts())
        list.children.push_back(
            {JsonNode::Object, {}, {}, {textNode("text", painted.text), frameNode(painted.frame)}});
    return {list};
}

ClientDriver::Members ClientDriver::pixel(const JsonNode& command) {
    const std::string color = screenColor(point(command));
    if (color.empty()) throw std::string("the point lies outside the screen");
    return {textNode("color", color)};
}

ClientDriver::Members ClientDriver::picture(const JsonNode& command) {
    const std::string file = text(command, "file");
    if (!NSFileManager::writeFile(file, Display::main().picture()->pngData().view()))
        throw "the file can't be written: " + file;
    return {};
}

ClientDriver::Members ClientDriver::events(const JsonNode&) {
    return {{JsonNode::Array, {}, "events", std::exchange(events_, {})}};
}

ClientDriver::Members ClientDriver::opened(const JsonNode&) {
    JsonNode list{JsonNode::Array, {}, "opened", {}};
    for (const std::string& one : OtherPrograms::shared().opened())
        list.children.push_back(textNode("", one));
    return {list};
}

ClientDriver::Members ClientDriver::quit(const JsonNode&) {
    hasQuit_ = true;
    UIApplication::sharedApplication().terminate();
    return {};
}
