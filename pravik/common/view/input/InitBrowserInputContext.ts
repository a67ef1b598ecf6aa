import { setInputContext } from '../../base/globals.ts';
import { CTextInput2 } from './CTextInput2.ts';
import { callInitEvents } from './initEvents.ts';
import { _getDefaultKeyboardInput, isTextField, waitingField } from './keyboardElements.ts';
import type { TextInputApi } from './types.ts';

/** Phones zoom the page in when a field with smaller letters gains the focus. */
const fontSize = '16px';

/** Nothing of the element may be seen, and no keyboard may offer what forms offer. */
function prepareArea(area: HTMLElement, width: number): void {
  area.id = 'area_id';
  area.tabIndex = 0;
  area.spellcheck = false;
  area.style.cssText = `
    position: absolute; left: 0; top: 0; width: ${width}px; height: 50px; margin: 0; padding: 0; border: 0;
    outline: none; resize: none; overflow: hidden; opacity: 0; background: transparent; color: transparent;
    caret-color: transparent; font-size: ${fontSize}; line-height: normal; white-space: pre-wrap;
    -webkit-user-select: text; user-select: text; -webkit-tap-highlight-color: transparent`;
  for (const [name, value] of [
    ['autocorrect', 'on'],
    ['autocapitalize', 'sentences'],
    ['data-gramm', 'false'],
    ['aria-label', ''],
  ] as const) {
    area.setAttribute(name, value);
  }
}

/**
 * A control that was clicked gives the focus back, so that the next letters go to the document. Text fields, menus,
 * frames, and controls reached by the keyboard keep it. On a phone it goes back only to a document that had it: its
 * keyboard would come up.
 */
function returnFocus(context: CTextInput2, target: Element, previous: EventTarget | null): void {
  if (!context.nativeFocusElementNoRemoveOnElementFocus) context.nativeFocusElement = null;
  if (previous !== context.HtmlArea && matchMedia('(pointer: coarse)').matches) return;
  if (target === context.HtmlArea || !context.InterfaceEnableKeyEvents || context.isGlobalDisableFocus) return;
  if (target instanceof HTMLIFrameElement || isTextField(target) || target.matches(':focus-visible')) return;
  // What is typed into a dialog never goes to the document behind it.
  if (_getDefaultKeyboardInput(target, 5) || target.closest('[aria-modal="true"]')) return;
  context.nativeFocusElement = target;
  context.nativeFocusElementNoRemoveOnElementFocus = true;
  context.getFocusElement()?.focus({ preventScroll: true });
  context.nativeFocusElementNoRemoveOnElementFocus = false;
}

function listen(context: CTextInput2, area: HTMLElement): void {
  area.addEventListener('keydown', (event) => context.onKeyDown(event));
  area.addEventListener('keypress', (event) => context.onKeyPress(event));
  area.addEventListener('keyup', (event) => context.onKeyUp(event));
  area.addEventListener('beforeinput', (event) => {
    // Where the field that people type in has nothing left to undo, browsers go on in this one.
    const isOfOther = event.inputType.startsWith('history') && document.activeElement !== area;
    if (isOfOther) event.preventDefault();
    else context.onBeforeInput(event);
  });
  area.addEventListener('input', (event) => context.onInput(event));
  area.addEventListener('compositionstart', () => context.onCompositionStart());
  area.addEventListener('compositionend', () => context.onCompositionEnd());
  area.addEventListener('focus', () => context.onFocus());
  area.addEventListener('blur', () => context.onBlur());
  document.addEventListener('selectionchange', () => context.onSelectionChange());
  // Buttons leave the focus where it is: no browser ends the composition for them.
  document.addEventListener('click', () => context.endComposition(), true);
}

/**
 * A hidden text input for a part of an editor that takes keys for a time only: while its element has the focus. It neither
 * gets that back by itself nor stands for the editor's own.
 */
export function createInputArea(api: TextInputApi, parent: HTMLElement): CTextInput2 {
  const context = new CTextInput2(api);
  const area = document.createElement('textarea');
  prepareArea(area, 1);
  area.removeAttribute('id');
  area.tabIndex = -1;
  area.setAttribute(waitingField, '');
  area.style.pointerEvents = 'none';
  parent.append(area);
  context.HtmlArea = area;
  listen(context, area);
  return context;
}

/**
 * Makes the hidden text input of an editor inside an element of its page. `targetId` names the cursor that it follows.
 */
export function InitBrowserInputContext(api: TextInputApi, targetId: string, parentId: string): CTextInput2 {
  const context = new CTextInput2(api);
  context.TargetId = targetId;
  const parent = document.getElementById(parentId) ?? document.body;

  const main = document.createElement('div');
  main.id = 'area_id_main';
  const container = document.createElement('div');
  container.id = 'area_id_parent';
  const area = document.createElement(context.isEditableBlock ? 'div' : 'textarea');
  prepareArea(area, context.HtmlAreaWidth);
  const cover = 'position: absolute; left: 0; top: 0; width: 100%; height: 100%; overflow: hidden';
  if (context.isEditableBlock) {
    // The block lies over the whole view: a tap on the document is a tap on it, which alone raises the keyboard.
    main.style.cssText = `${cover}; z-index: 10`;
    container.style.cssText = cover;
    area.contentEditable = 'true';
    area.style.width = area.style.height = '100%';
  } else {
    main.style.cssText = `${cover}; z-index: 0; pointer-events: none`;
    container.style.cssText = `position: absolute; left: 0; top: 0; width: ${context.HtmlAreaWidth}px; height: 50px`;
  }
  container.append(area);
  main.append(container);
  parent.append(main);
  context.HtmlDiv = container;
  context.HtmlArea = area;

  listen(context, area);
  document.addEventListener('focusin', (event) => returnFocus(context, event.target as Element, event.relatedTarget));
  context.checkViewMode();
  setInputContext(context);
  callInitEvents();
  return context;
}
