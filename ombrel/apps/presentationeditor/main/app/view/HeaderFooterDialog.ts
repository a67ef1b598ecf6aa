/*
 * Shows the footers of a slide as boxes and fields, and hands the caller what was chosen. The
 * constructor renders the window, fills the fields from the current footers and then reads them
 * back once as a snapshot. When one of the two apply buttons is pressed, the fields are read again
 * the same way and compared with that snapshot, so the caller also learns which parts were left
 * alone. Boxes decide what counts: a disabled field keeps its text, but is read as null.
 */
import type { DateForm, SlideFooters } from '#pravik/slide/model/slideFooters.ts';
import { CheckBox } from '../../../../common/main/lib/component/fields/CheckBox.ts';
import { ComboBox } from '../../../../common/main/lib/component/fields/ComboBox.ts';
import { InputField } from '../../../../common/main/lib/component/fields/InputField.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { PlacedWindow } from '../../../../common/main/lib/view/PlacedWindow.ts';

const t = texts('PE.Views.HeaderFooterDialog', {
  textTitle: 'Footer',
  textDateTime: 'Date and time',
  textFormat: 'Form of the date',
  textUpdate: 'Always that of the day',
  textSlideNum: 'Slide number',
  textFooter: 'Text in the footer',
  textNotTitle: 'Not on title slides',
  applyText: 'Apply',
  applyAllText: 'Apply to all',
  cancelText: 'Cancel',
});

/**
 * These names are not all those of the elements: the box "footer" sits in .line, while .text holds
 * the input beside it.
 */
type BoxName = 'date' | 'update' | 'number' | 'footer' | 'titles';

/** Asks what slides show at their edges: their number, a date and a text. */
export class HeaderFooterDialog extends PlacedWindow {
  readonly #boxes: Record<BoxName, CheckBox>;
  readonly #format: ComboBox;
  readonly #text: InputField;

  constructor(
    current: SlideFooters,
    private readonly forms: readonly DateForm[],
    onChosen: (footers: SlideFooters, isForAll: boolean) => void,
  ) {
    super({
      title: t.textTitle,
      width: 340,
      buttons: [
        { value: 'all', caption: t.applyAllText },
        { value: 'ok', caption: t.applyText, primary: true },
        { value: 'cancel', caption: t.cancelText },
      ],
      tpl: html`<div class="dialog-fields stacked footer-fields">
        <span class="date"></span><span class="format"></span><span class="update"></span>
        <span class="number"></span><span class="line"></span><span class="text"></span><span class="titles"></span>
      </div>`,
      handler: (result) => {
        if (result !== 'ok' && result !== 'all') return;
        const chosen = this.#read();
        // A date is an object made anew by each read, so it is compared by its JSON. Both sides
        // come from #read and have their keys in the same order.
        const isSame = (part: keyof SlideFooters): boolean =>
          JSON.stringify(chosen[part]) === JSON.stringify(shown[part]);
        const parts = ['date', 'footer', 'hasNumber'] as const;
        const isChanged = !parts.every(isSame) || !isSame('isNotOnTitles');
        // If only the footer text was changed, untouched is ['date', 'hasNumber']. If nothing was
        // changed it is empty, so that applying an unchanged dialog still names no part as left
        // alone.
        onChosen({ ...chosen, untouched: isChanged ? parts.filter(isSame) : [] }, result === 'all');
      },
    });
    // The fields below are placed in elements of the window, which getChild finds only once it is
    // rendered.
    this.render();
    const box = (name: string, labelText: string, value: boolean): CheckBox =>
      new CheckBox({ el: this.getChild(`.footer-fields > .${name}`), labelText, value });
    const { date, footer, hasNumber } = current;
    this.#boxes = {
      date: box('date', t.textDateTime, date !== null),
      update: box('update', t.textUpdate, date === null || 'type' in date),
      number: box('number', t.textSlideNum, hasNumber),
      footer: box('line', t.textFooter, footer !== null),
      titles: box('titles', t.textNotTitle, current.isNotOnTitles === true),
    };
    // A date that was written once stays among the forms.
    const fixed = date && 'text' in date ? [date.text] : [];
    // The fixed date comes first and is therefore the one selected below. The Set drops a form
    // with the very same text, so no entry stands there twice.
    const dates = [...new Set([...fixed, ...forms.map(({ text }) => text)])];
    this.#format = new ComboBox({
      el: this.getChild('.format'),
      ariaLabel: t.textFormat,
      data: dates.map((value) => ({ value, displayValue: value })),
    });
    this.#format.setValue(dates[0]);
    this.#text = new InputField({ el: this.getChild('.text'), value: footer ?? '', ariaLabel: t.textFooter });
    const follow = (): void => this.#follow();
    for (const field of [this.#boxes.date, this.#boxes.footer]) field.on('change', follow);
    follow();
    // The snapshot is taken from the fields, not from current: trimming or the choice of a form
    // would otherwise look like a change made by the person. The handler uses it, so it must not
    // run before this line.
    const shown = this.#read();
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  #isOn(name: BoxName): boolean {
    return this.#boxes[name].getValue() === 'checked';
  }

  /**
   * Only disables or enables; what was typed comes back into use when the box is checked again.
   */
  #follow(): void {
    for (const field of [this.#format, this.#boxes.update]) field.setDisabled(!this.#isOn('date'));
    this.#text.setDisabled(!this.#isOn('footer'));
  }

  #read(): SlideFooters {
    const text = this.#format.getRawValue();
    // Another text than that of a form is a date of its own.
    const form = this.forms.find((one) => one.text === text);
    // With the box "update" checked and a text equal to that of a form, the date is the form's
    // type and language. A text typed freely matches no form and stays { text }, even if the box
    // is checked.
    const date = this.#isOn('update') && form ? { type: form.type, language: form.language } : { text };
    return {
      hasNumber: this.#isOn('number'),
      footer: this.#isOn('footer') ? this.#text._input.value.trim() : null,
      date: this.#isOn('date') ? date : null,
      isNotOnTitles: this.#isOn('titles'),
    };
  }

  /**
   * The order is that of the fields in the window, with the buttons at the end.
   */
  override getFocusedComponents(): ReturnType<PlacedWindow['getFocusedComponents']> {
    const { date, update, number, footer, titles } = this.#boxes;
    return [date, this.#format, update, number, footer, this.#text, titles, ...this.getFooterButtons()];
  }
}
