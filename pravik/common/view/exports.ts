// What the namespace KweCommon offers of the editor view and its input.

export {
  CControl,
  CControlContainer,
  CreateControl,
  CreateControlContainer,
  g_anchor_bottom,
  g_anchor_left,
  g_anchor_right,
  g_anchor_top,
} from './controls.ts';
export { CTextInput2 } from './input/CTextInput2.ts';
export { InitBrowserInputContext } from './input/InitBrowserInputContext.ts';
export { inputMethodAddInitEvent } from './input/initEvents.ts';
export { _getDefaultKeyboardInput } from './input/keyboardElements.ts';
export { isSupportDoublePx, PaintMessageLoop } from './PaintMessageLoop.ts';
export { CMouseMoveData } from './pointer/CMouseMoveData.ts';
export {
  g_mouse_button_center,
  g_mouse_button_left,
  g_mouse_button_right,
  g_mouse_event_type_down,
  g_mouse_event_type_move,
  g_mouse_event_type_up,
  g_mouse_event_type_wheel,
} from './pointer/events.ts';
export { check_KeyboardEvent, check_KeyboardEvent2, emulateKeyDown, global_keyboardEvent } from './pointer/keyboard.ts';
export {
  CMouseEventHandler,
  check_MouseClickOnUp,
  check_MouseDownEvent,
  check_MouseDownEvent2,
  check_MouseMoveEvent,
  check_MouseUpEvent,
  checkMouseWhell,
  getMouseButton,
  global_mouseEvent,
  global_OnMouseWheel,
  MouseUpLock,
  pointerSettings,
  Window_OnMouseMove,
  Window_OnMouseUp,
} from './pointer/mouse.ts';
export { CArrowDrawer } from './scroll/CArrowDrawer.ts';
export { ScrollObject } from './scroll/ScrollObject.ts';
export { CWorkerSpeech, SpeechWorker } from './speech/CWorkerSpeech.ts';
export { getSpeechDescription, SpeakerActionType, SpeechWorkerCommands } from './speech/descriptions.ts';
export { EditorActionSpeaker } from './speech/EditorActionSpeaker.ts';
export { CMobileDelegateEditor } from './touch/CMobileDelegateEditor.ts';
export { CMobileTouchManager } from './touch/CMobileTouchManager.ts';
export { CMobileTouchManagerBase } from './touch/CMobileTouchManagerBase.ts';
export { MobileTouchContextMenuType, MobileTouchMode } from './touch/types.ts';
