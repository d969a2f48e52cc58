/*
 * Sets up a lit stage for view tests: built content behind it, a camera and a ParkView in front,
 * and a park that tests fill by hand. The member initialisers load the content, and the
 * constructor body then builds the scene on top of it. Objects go from Define through MakeObject
 * and Make into the park by way of AddObject, and Step moves time forward so that the view can
 * follow. The locator is global state, published while the members are built and withdrawn by the
 * destructor.
 */
#pragma once

#include <filesystem>
#include <string>

#include "core/ServiceLocator.h"
#include "engine/data/Files.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Renderer.h"
#include "park/definitions/ObjectDefinition.h"
#include "park/model/BorderModule.h"
#include "park/model/EntityManager.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialStatePublisherModule.h"
#include "park/view/ParkView.h"
#include "park/view/ground/GroundRenderComponent.h"
#include "tests/Folders.h"
#include "tests/core/content/Content.h"

// A park on the screen without a game around it: entities are put there by hand, pictures come from the built content.
class ParkScene {
public:
    // The rotation is set before LookAt because LookAt steps back along it. The ground component
    // is looked up after ParkView has joined the scene, and the park is shown last.
    explicit ParkScene(int width = 1280, int height = 720) {
        application.GetRenderer().Resize(width, height);
        const Engine::Quaternion facing = Engine::Quaternion::Euler({30, -45, 0});
        Engine::SceneObject& eye = application.Scene.Add("camera");
        eye.SetLocalRotation(facing);
        camera = &eye.Add<Engine::Camera>();
        LookAt(10, 10, 8);
        view = &application.Scene.Add("park").Add<Verantis::Pavilo::ParkView>();
        ground = application.Scene.FindComponent<Verantis::Pavilo::GroundRenderComponent>();
        view->Show(&park);
    }
    // Withdraws the pointer that LoadContent published, which would otherwise outlast the client
    // it belongs to. This body runs before the members are destroyed.
    ~ParkScene() { Verantis::Core::ServiceLocator::Publish(nullptr); }
    ParkScene(const ParkScene&) = delete;

    // Gives an entity its picture, its place and a module that reports to the bus, but does not
    // put it into the park. The cells count from x and y: AddGround turns an area of {5, 6, 3, 2}
    // into position 5, 6 with cells {0, 0, 3, 2}.
    Verantis::Pavilo::GameEntityPointer Make(std::string_view layer, float x, float y,
                                             Verantis::Pavilo::CellSet cells) {
        using namespace Verantis::Pavilo;
        auto entity = std::make_shared<GameEntity>();
        entity->Renderer = std::make_shared<SpriteRenderModule>();
        entity->Renderer->Layer = layer;
        entity->Spatial = std::make_shared<SpatialModule>(*entity);
        entity->Spatial->Init(x, y, std::move(cells));
        entity->AddModule<SpatialStatePublisherModule>(&client.Get<Verantis::Core::IMessageBus>());
        return entity;
    }
    Verantis::Pavilo::GameEntityPointer AddGround(const std::string& material, Verantis::Pavilo::Rectangle2D area,
                                                  const std::string& border = "transitions.transition1") {
        using namespace Verantis::Pavilo;
        const auto entity = Make(RenderLayer::Ground, static_cast<float>(area.X), static_cast<float>(area.Y),
                                 {0, 0, area.Width, area.Height});
        entity->Renderer->SpriteName = material;
        auto& module = entity->AddModule<GroundModule>();
        module.MaterialName = material;
        module.TransitionMaterialName = border;
        park.AddEntity(entity);
        return entity;
    }

    // An object of the content's definitions, or whatever stands on one cell by the name of its picture.
    Verantis::Pavilo::GameEntityPointer MakeObject(const std::string& name, float x, float y, bool flipped = false,
                                                   const std::string& state = "") {
        using namespace Verantis::Pavilo;
        const std::shared_ptr<GameObjectDefinition> definition = Define(name);
        // Only these two types go to the agent layer; the rest share the layer of game objects.
        const bool walks = definition->Type == "visitor" || definition->Type == "worker";
        const auto entity = Make(walks ? RenderLayer::Agent : RenderLayer::GameObject, x, y, definition->Occupation);
        entity->AddModule(definition);
        entity->Renderer->SpriteName = name;
        entity->Renderer->State = state;
        if (flipped) entity->Spatial->Flip();
        // An enclosure brings its fence and its ground along. Unlike in AddGround, the ground
        // module keeps its default materials.
        if (definition->Type == "enclosure") {
            entity->AddModule<BorderModule>();
            entity->AddModule<GroundModule>();
        }
        return entity;
    }
    // The modules are complete before the park hears of the entity. A test that needs further
    // modules first can call MakeObject and add the result itself.
    Verantis::Pavilo::GameEntityPointer AddObject(const std::string& name, float x, float y, bool flipped = false,
                                                  const std::string& state = "") {
        const auto entity = MakeObject(name, x, y, flipped, state);
        park.AddEntity(entity);
        return entity;
    }

    // The park's y runs against the world's z, so LookAt(10, 8, ...) aims at (10, 0, -8). The
    // camera then stands 100 units behind that point along its own line of sight, which keeps the
    // point in the middle.
    void LookAt(float x, float y, float size) {
        camera->SetSize(size);
        camera->Host().SetLocalPosition(Engine::Vector3{x, 0, -y} +
                                        camera->Host().LocalRotation().Rotate({0, 0, -100}));
    }
    // A frame lasts a thirtieth of a second, so Step(30) is one second and Step(0) does nothing.
    void Step(int frames = 1) {
        for (int frame = 0; frame < frames; ++frame) application.Step(1 / 30.0);
    }
    void Until(const std::function<bool()>& condition) { client.Until(condition); }
    void Picture(const std::filesystem::path& file) {
        Engine::WriteFile(file, application.GetRenderer().Screenshot().EncodePng());
    }

private:
    // The order of the members matters, as they are initialised from top to bottom: the folder
    // before the client that gets its path, and client and manifest before park, whose initialiser
    // reads both in LoadContent.
    TemporaryFolder data;
    ContentClient client{data.Path};
    std::map<std::string, std::shared_ptr<Verantis::Pavilo::GameObjectDefinition>> definitions;
    const Engine::Xml manifest = Engine::Xml::Parse(Engine::ReadFile(ContentFolder("cdn/manifest.xml")).value());

public:
    Engine::Application& application = client.application;
    Verantis::Pavilo::EntityManager park{LoadContent()};
    Engine::Ref<Engine::Camera> camera;
    Engine::Ref<Verantis::Pavilo::ParkView> view;
    Engine::Ref<Verantis::Pavilo::GroundRenderComponent> ground;

private:
    // Objects of one name share one definition, read at the first request. A name that the
    // manifest does not know gets a decoration's definition, so a test may use the name of a mere
    // picture.
    std::shared_ptr<Verantis::Pavilo::GameObjectDefinition> Define(const std::string& name) {
        using namespace Verantis::Pavilo;
        // The reference points into the map, so the assignment below also fills the cache.
        std::shared_ptr<GameObjectDefinition>& definition = definitions[name];
        if (definition) return definition;
        Engine::Xml node = manifest.FindInDocument("gameobject", "id", name);
        if (!node) node = manifest.FindInDocument("gameobject", "type", "decoration");
        definition = GameObjectDefinition::Read(node);
        // The placeholder becomes the requested name, also when the definition was borrowed from a
        // decoration. It is done once, before anybody else can get the shared definition.
        for (GameObjectComponentRef& component : definition->Components) {
            if (component.Skin == "#replacedParam#") component.Skin = name;
        }
        return definition;
    }
    // The bundles and the services have to be in place before the manifest is loaded. The bus is
    // returned so that all this can happen inside the initialiser of park.
    Verantis::Core::IMessageBus* LoadContent() {
        using namespace Verantis::Core;
        for (const auto& file : std::filesystem::directory_iterator(ContentFolder("cdn/bundles"))) {
            client.Files["http://content/bundles/" + file.path().filename().string()] =
                Engine::ReadFile(file.path()).value();
        }
        ServiceLocator::Publish(&client.services);
        client.Get<IManifestLoader>().LoadManifest(manifest.DocumentText());
        return &client.Get<IMessageBus>();
    }
};
