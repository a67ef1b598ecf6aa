/*
 * Fills a row of toolbar slots with buttons of the same kind and returns them as one set, so that
 * callers can switch them together. It is also put on Common.Utils, for code that reaches it
 * through the namespace.
 */
import { Button, type ButtonOptions } from '../component/Button.ts';
import { type ButtonsArray, createButtonSet } from '../component/buttonSets.ts';
import { Common } from '../core/namespaces.ts';

declare module '../core/namespaces.ts' {
  interface CommonUtils {
    injectButtons: typeof injectButtons;
  }
}

/** Makes one button in each slot, all of them disabled until somebody enables the set. */
export function injectButtons(
  slots: Iterable<HTMLElement>,
  id: string | null | undefined,
  iconCls: string,
  caption?: string,
  lock?: readonly string[],
  split = false,
  menu: ButtonOptions['menu'] = false,
  toggle = false,
  dataHint?: string,
  dataHintDirection?: string,
  dataHintOffset?: ButtonOptions['dataHintOffset'],
  dataHintTitle?: string,
  action?: string,
): ButtonsArray {
  const buttons = createButtonSet();
  buttons.setDisabled(true);
  const hints = { dataHint, dataHintDirection, dataHintOffset, dataHintTitle };
  // Options that were not given are left out altogether, so that Button doesn't receive keys with
  // undefined.
  const given = Object.entries({ caption, lock, action, ...hints }).filter(([, value]) => value !== undefined);
  // The place in the row ends the id: with the id 'save', two slots give 'save0' and 'save1'.
  for (const [index, slot] of [...slots].entries()) {
    const isHuge = slot.className.includes('x-huge');
    buttons.add(
      new Button({
        ...Object.fromEntries(given),
        parentEl: slot,
        id: `${id || `id-toolbar-${iconCls}`}${index}`,
        cls: `btn-toolbar${isHuge ? ' x-huge icon-top' : ''}`,
        iconCls,
        split,
        menu,
        enableToggle: toggle,
        disabled: true,
      }),
    );
  }
  return buttons;
}

Common.Utils.injectButtons = injectButtons;
