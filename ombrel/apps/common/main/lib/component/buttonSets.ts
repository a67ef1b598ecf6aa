import { getId } from './BaseView.ts';
import { Button } from './Button.ts';

type Several = Button | ConcatArray<Button> | null | undefined;

/** Buttons that are enabled and disabled together. */
export class ButtonsArray extends Array<Button> {
  /** Lists made from a set are plain ones. */
  static override get [Symbol.species](): ArrayConstructor {
    return Array;
  }

  disabled = false;

  add(button: Button): void {
    button.setDisabled(this.disabled);
    this.push(button);
  }

  setDisabled(flag: boolean): void {
    this.disabled = flag;
    // Also when nothing changes: members may have been changed one by one since.
    for (const button of this) button.setDisabled(flag);
  }

  isDisabled(): boolean {
    return this.disabled;
  }

  toggle(state: boolean, suppress?: boolean): void {
    for (const button of this) button.toggle(state, suppress);
  }

  pressed(): boolean {
    return this.some((button) => button.pressed);
  }

  contains(id: string): boolean {
    return this.some((button) => button.id === String(id));
  }

  override concat(...items: Several[]): Button[] {
    return [...this, ...items.flatMap((item) => (item ?? []) as Button | readonly Button[])];
  }
}

export function createButtonSet(...buttons: Button[]): ButtonsArray {
  const set = new ButtonsArray();
  for (const button of buttons) set.add(button);
  return set;
}

/** Shows buttons of one parent as one group, with rounded ends at the first and the last that are visible. */
export function GroupedButtons(
  buttons: readonly Button[],
  opts: { underline?: boolean; flat?: boolean } = {},
): { update(): void } {
  const parent = buttons[0]!.cmpEl.parentElement!;
  parent.classList.add('grouped-buttons');
  parent.classList.toggle('underline', Boolean(opts.underline));
  parent.classList.toggle('flat', Boolean(opts.flat));
  const update = (): void => {
    const visible = buttons.filter((button) => button.visible);
    for (const { cmpEl } of buttons) cmpEl.classList.remove('first', 'last');
    visible[0]?.cmpEl.classList.add('first');
    visible.at(-1)?.cmpEl.classList.add('last');
  };
  for (const button of buttons) {
    button.options.signals = [...new Set([...(button.options.signals ?? []), 'visible' as const])];
    button.on('visible', update);
  }
  update();
  return { update };
}

/** Buttons with captions of which one is always pressed: they choose what a dialog is about. */
export function choiceButtons(
  parentEl: HTMLElement,
  captions: readonly string[],
  pressed: number,
  onChoice: (index: number) => void,
): Button[] {
  const toggleGroup = getId();
  const buttons = captions.map((caption, index) => {
    const button = new Button({
      parentEl,
      cls: 'btn-choice',
      caption,
      toggleGroup,
      enableToggle: true,
      allowDepress: false,
      canFocused: true,
      pressed: index === pressed,
    });
    button.on('toggle', (_button: Button, isOn: boolean) => isOn && onChoice(index));
    return button;
  });
  GroupedButtons(buttons);
  return buttons;
}
