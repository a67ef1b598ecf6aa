/*
 * Asks one question with radio buttons and passes the result to the opener's handler together with
 * the dialog, from which `getSettings` reads the answer.
 */
import { RadioBox } from '../component/fields/RadioBox.ts';
import { Window } from '../component/Window.ts';
import { html } from '../core/markup.ts';
import { Common } from '../core/namespaces.ts';

declare module '../core/namespaces.ts' {
  interface CommonViews {
    OptionsDialog: typeof OptionsDialog;
  }
}

interface Choice<Value> {
  caption: string;
  value: Value;
  checked?: boolean;
}

interface OptionsDialogOptions<Value> {
  title: string;
  label: string;
  items: readonly Choice<Value>[];
  /**
   * Gets the result of either button, so it has to tell "ok" from "cancel" before it uses the
   * answer.
   */
  handler(dialog: OptionsDialog<Value>, result: string): void;
}

/** One question with a few answers. */
export class OptionsDialog<Value = unknown> extends Window {
  readonly #boxes: RadioBox[];

  constructor({ title, label, items, handler }: OptionsDialogOptions<Value>) {
    super({
      title,
      width: 300,
      buttons: ['ok', 'cancel'],
      tpl: html`<fieldset class="dialog-fields stacked radio-list"><legend>${label}</legend></fieldset>`,
      handler: (result) => {
        handler(this, result);
        return false;
      },
    });
    this.render();
    const list = this.getChild<HTMLFieldSetElement>('.radio-list')!;
    this.#boxes = items.map(({ caption, value, checked = false }) => {
      const place = list.appendChild(document.createElement('div'));
      return new RadioBox({ el: place, labelText: caption, name: 'options-dialog', value, checked });
    });
  }

  /** The value of the answer that is chosen. */
  getSettings(): Value {
    // Undefined if no answer is checked, although the type says `Value`; an item with `checked`
    // avoids that.
    return this.#boxes.find((box) => box.getValue())?.options.value as Value;
  }

  /**
   * The sort is stable and works on a copy: with B checked among A, B and C the focus order is B,
   * A, C, while the answers on the screen keep their places.
   */
  override getFocusedComponents(): ReturnType<Window['getFocusedComponents']> {
    // Arrows go on from the answer that is proposed.
    const boxes = this.#boxes.toSorted((one, other) => Number(other.getValue()) - Number(one.getValue()));
    return [...boxes, ...this.getFooterButtons()];
  }
}

Common.Views.OptionsDialog = OptionsDialog;
