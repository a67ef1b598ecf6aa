/*
 * Lets somebody set the decimal sign, the thousands sign and the quote of a text, starting from
 * the values in props. The constructor draws the window first and then puts the controls into the
 * places its template left for them. When a footer button is pressed, the current values go to the
 * caller's handler along with the name of the result, whichever button it was, so the caller has
 * to check for "ok".
 */
import { ComboBox } from '../../component/fields/ComboBox.ts';
import { InputField } from '../../component/fields/InputField.ts';
import { Window } from '../../component/Window.ts';
import { html } from '../../core/markup.ts';
import { texts } from '../../util/Locale.ts';

const t = texts('SSE.Views.AdvancedSeparatorDialog', {
  textTitle: 'Numbers and quotes',
  textDecimal: 'Decimal separator',
  textThousands: 'Thousands separator',
  textQualifier: 'Texts stand within',
  textNone: 'Nothing',
});

export interface SeparatorValues {
  readonly decimal: string;
  readonly thousands: string;
  readonly qualifier: string;
}

/** Asks how a text writes its numbers, and what holds its texts together. */
export class AdvancedSeparatorDialog extends Window {
  private readonly fields: readonly [decimal: InputField, thousands: InputField, qualifier: ComboBox];

  constructor({
    props,
    handler,
  }: {
    props: SeparatorValues;
    handler(result: string, value: SeparatorValues): void;
  }) {
    const row = (label: string, name: string) =>
      html`<label><span>${label}</span><span class="separator-${name}"></span></label>`;
    super({
      title: t.textTitle,
      width: 300,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="dialog-fields stacked">${[
        row(t.textDecimal, 'decimal'),
        row(t.textThousands, 'thousands'),
        row(t.textQualifier, 'qualifier'),
      ]}</div>`,
      // Reads this.fields when it is called, not when it is made: the fields are assigned at the
      // end of the constructor, long after super() got this function.
      handler: (result) => {
        const [decimal, thousands, qualifier] = this.fields;
        handler(result, {
          decimal: decimal._input.value,
          thousands: thousands._input.value,
          qualifier: String(qualifier.getValue() ?? ''),
        });
      },
    });
    // The places that getChild() looks up below come from the template, so drawing has to happen
    // before the controls are made.
    this.render();
    // Limited to one character, as a separator is a single sign.
    const field = (name: 'decimal' | 'thousands', ariaLabel: string): InputField =>
      new InputField({ el: this.getChild(`.separator-${name}`), value: props[name], maxLength: 1, ariaLabel });
    const qualifier = new ComboBox({
      el: this.getChild('.separator-qualifier'),
      editable: false,
      takeFocusOnClose: true,
      ariaLabel: t.textQualifier,
      data: [
        { value: '"', displayValue: '"' },
        { value: "'", displayValue: "'" },
        { value: '', displayValue: t.textNone },
      ],
    });
    qualifier.setValue(props.qualifier);
    this.fields = [field('decimal', t.textDecimal), field('thousands', t.textThousands), qualifier];
  }

  override getFocusedComponents(): ReturnType<Window['getFocusedComponents']> {
    return [...this.fields, ...this.getFooterButtons()];
  }
}
