#pragma once

// What headers of views name without needing to know it. View.h brings it.
namespace Engine {
class AnimateUITexture;
class Button;
class Camera;
class DeveloperGui;
class DragDropItem;
class DropDown;
class Flow;
class Grid;
class Image;
class Interface;
class Label;
class PageView;
class PlayAnimation;
class ProgressBar;
class Scene;
class SceneObject;
class ScrollView;
class Slider;
class SpriteRenderer;
class TextInput;
class Toggle;
class Tween;
class Widget;
}  // namespace Engine
