// The interface as the keyboard sees it: controls have a level ("data-hint"), and stand in sections ("hint-section").
import { ModalWindow } from '../component/modalMask.ts';
import { isVisible } from '../core/dom.ts';

/** Where controls are looked for: the whole page, one element, or several one after the other. */
export type HintSection = Document | Element | readonly (Document | Element)[];

/** In place of a control: the person went back. */
export const back = 'esc';

export const fileMenuPanel = (): HTMLElement | null => {
  const panel = document.getElementById('file-menu-panel');
  return panel && isVisible(panel) ? panel : null;
};

const keptFocus = ':is(input, textarea):is(.kwe-window *, :not(#editor_sdk *)), :is(.left-panel, .right-panel) *';

/**
 * Whether the document has the keys again when a way through the interface ends. The file menu gives them back when it
 * closes, and so does a dialog; a field and the panels beside the document go on with theirs.
 */
export const isDocumentNext = (): boolean =>
  !fileMenuPanel() && !ModalWindow.isVisible() && !document.activeElement?.matches(keptFocus);

/** The dialog of the page around a nested editor, which shares the keyboard with it. */
function outerDialog(): Element | undefined {
  const dialogs = window.parent.document.querySelectorAll('.advanced-settings-dlg');
  return [...dialogs].find(isVisible);
}

/** The section that a control leads to. Going back ends at the whole page; on the way there the section stays. */
export function sectionOf(
  control: Element | typeof back | null,
  level: number,
  current: HintSection,
  isNested: boolean,
): HintSection {
  if (control === back) return level === 0 ? document : current;
  if (isNested) {
    const dialog = outerDialog();
    return dialog ? [dialog, document] : document;
  }
  return fileMenuPanel() ?? control?.closest('.hint-section') ?? document;
}

const isDisabled = (control: Element): boolean =>
  control.classList.contains('disabled') ||
  control.hasAttribute('disabled') ||
  Boolean(control.parentElement?.classList.contains('disabled'));

const anyControl = ':is(input, textarea, button:not([aria-hidden="true"], [aria-hidden="true"] *), [tabindex="0"])';

/** Panels have many controls, which name no level: all of them follow the button that opens the panel. */
const panels: readonly { section: string; level: number; controls: string }[] = [
  { section: '#left-menu, #right-menu', level: 1, controls: `:is(.left-panel, .right-panel) ${anyControl}` },
  { section: '#file-menu-panel', level: 2, controls: `.panel-context ${anyControl}` },
];

/** Windows beside which people go on with the document: nothing else leads the keys there. */
const openWindows = `.kwe-window:not(.modal) ${anyControl}`;

/** A narrow page has one row of tools in place of the tabs: no tab leads there. */
const narrowRow = '.phone .document-toolbar :is(button.btn-tabs, .btn-object-settings, .panel.active [data-hint="1"])';

/** The controls of a level that can be used now, in the order of the page. */
export function controlsOf(section: HintSection, level: number): HTMLElement[] {
  const roots = 'length' in section ? section : [section as Document | Element];
  return roots
    .flatMap((root) => {
      const panel = panels.find((one) => level === one.level && root instanceof Element && root.matches(one.section));
      const others = panel ? [panel.controls] : level === 0 && root === document ? [openWindows, narrowRow] : [];
      const selector = [`[data-hint="${level}"]`, ...others].join();
      return [...root.querySelectorAll<HTMLElement>(selector)];
    })
    .filter((control) => isVisible(control) && !isDisabled(control));
}

/** A panel that is first opened comes a moment later: the answer waits for its controls, but not for ever. */
export async function waitForControls(section: HintSection, level: number, isWanted = () => true): Promise<void> {
  for (let left = 60; left > 0 && isWanted() && controlsOf(section, level).length === 0; left--)
    await new Promise((resolve) => setTimeout(resolve, 50));
}

export const isRibbonTab = (control: Element): boolean => Boolean(control.parentElement?.classList.contains('ribtab'));

/** A field for text is ready with the focus; everything else is pressed. */
export const takesText = (control: Element): boolean =>
  control.matches('textarea, input:not([type="checkbox"], [type="radio"], [readonly])');

/** Where the keys go first in a panel: on the left, to the list that it has or the field that it asks for a text with. */
export const mainControlOf = (controls: readonly HTMLElement[], isLeft: boolean): HTMLElement | undefined =>
  (isLeft && (controls.find((one) => one.matches('[role="tree"]')) ?? controls.find(takesText))) || controls[0];

/** Whether the control has opened its section already: another press would close that. */
export const isSectionOpen = (control: Element): boolean =>
  control.classList.contains('active') || Boolean(control.parentElement?.classList.contains('active'));

/** Whether a press on the control shows further controls, one level deeper. */
export const opensSection = (control: Element): boolean =>
  isRibbonTab(control) || control.classList.contains('btn-category') || control.closest('.fm-btn') !== null;
