// Scenes (content/scenes/NAME.xml) and templates (content/templates/PATH.xml).
//
//     <Object name="PausePopupScene" base="Popup">
//       <PausePopupScene resume="#resume"/>
//       <Object name="resume" base="ButtonGreen" rect="center 0 80 320 96" text="popup/resume"
//               click="OnClick"/>
//     </Object>
//
// An Object is a child, any other element a component of the object it stands in. `base` names a template
// that it is a copy of; a component which that has already is changed, not added. `#name` is an object of the
// same file, `#resume/label` a piece of one, `Bullets/bullet_3` a template. Own attributes of an Object:
// name, base, tag, layer, active, position, rotation, scale, depth, rect, pivot. Any other is a parameter
// that the template declares; a slot is where the children of a copy go:
//
//     <Param name="text" to="#label.Label.text"/>      or to="#.BaseButtonUI.click", to="#icon.active"
//     <Slot to="#panel"/>
//
// rect="ANCHOR x y w h": the anchor (center, left, right, top, bottom, top-left, ...) is the point of the
// parent from which x and y lead to the same point of the rectangle. "fill left bottom right top" keeps these
// distances to all sides; "fill-top left y right h" (fill-bottom, fill-middle) spans the width, "fill-left x
// bottom w top" (fill-right, fill-center) the height. Parts of the parent, from 0 to 1, stand before the
// numbers of "at X Y x y w h", an anchor of one's own, and of "share LEFT BOTTOM RIGHT TOP left bottom right
// top", which fills that part.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/object.h"

// Builds the scene below `parent` and wakes it. None, with the reason in the log, when there is no such scene
// or its file is broken; a fault in a part of it is reported and the rest stands.
SceneObject* LoadScene(std::string_view name, SceneObject& parent);

// The template of that path, loaded once: a live tree that never wakes. Code may read and change it; copies
// follow. None when there is no such file.
SceneObject* FindTemplate(std::string_view path);
void ForgetTemplates();

// Reads a scene or template text; every fault is added to the list with file and line.
std::unique_ptr<SceneObject> ReadSceneText(std::string_view file, const std::string& text,
                                           std::vector<std::string>& faults);
// The same for a file below content/.
std::unique_ptr<SceneObject> ReadSceneFile(const std::string& path, std::vector<std::string>& faults);

// "center 0 80 320 96"; false when it is not a rectangle.
bool ParseLayout(std::string_view text, Vec2 pivot, RectLayout& layout);
