/*
 * Shows the counts of a document or a selection, as a table that can stand alone or inside a
 * dialog. The table gets its numbers from the function it is given, which it calls with the state
 * of the checkbox, and passes each record on to its owner. The dialog uses that to change its
 * title when the record is of a selection.
 */
import type { StatisticsRecord } from '#pravik/word/api/statisticsApi.ts';
import { setup } from '../../../../common/main/app/setup.ts';
import { CheckBox } from '../../../../common/main/lib/component/fields/CheckBox.ts';
import { Window } from '../../../../common/main/lib/component/Window.ts';
import { element, html, type Markup } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';

const t = texts('DE.Views.Statistics', {
  textTitle: 'Word count',
  textSelection: 'Word count of the selection',
  textPages: 'Pages',
  textSlides: 'Slides',
  textWords: 'Words',
  textParagraphs: 'Paragraphs',
  textSymbols: 'Characters without spaces',
  textSymbolsSpaces: 'Characters with spaces',
  textWithNotes: 'Count notes and text boxes, too',
  textWithSlideNotes: 'Count the notes of the slides, too',
});

/** Counts again: with notes or without. */
export type CountWords = (isWithNotes: boolean) => Promise<StatisticsRecord | null>;

/**
 * Without a record each count is shown as "…", which serves as the table until the first numbers
 * arrive.
 */
const rowsOf = (record: StatisticsRecord | null): Markup => {
  const isText = setup.savedFormat === 'docx';
  // The row of pages or slides must stay first, since it is cut off by its position for a
  // selection.
  const rows: [string, number | undefined][] = [
    [isText ? t.textPages : t.textSlides, record?.Pages],
    [t.textWords, record?.Words],
    [t.textParagraphs, record?.Paragraphs],
    [t.textSymbols, record?.SymbolsWOSpaces],
    [t.textSymbolsSpaces, record?.SymbolsWhSpaces],
  ];
  // A selection has no pages of its own.
  const shown = record?.isOfSelection ? rows.slice(1) : rows;
  // Grouping follows the reader's locale, but the digits are always Latin ones. A count of 0 is
  // shown as 0; only a missing one becomes "…".
  return html`<dl class="statistics" aria-live="polite">${shown.map(
    ([name, count]) =>
      html`<div><dt>${name}</dt><dd>${count === undefined ? '…' : count.toLocaleString(undefined, { numberingSystem: 'latn' })}</dd></div>`,
  )}</dl>`;
};

/** The table of counts with the choice what belongs to them. */
export class StatisticsTable {
  readonly notes: CheckBox;
  private table: HTMLElement;

  /**
   * Building the table doesn't count yet: the owner calls fill for the first numbers.
   */
  constructor(
    parent: HTMLElement,
    private readonly count: CountWords,
    private readonly onCounted: (record: StatisticsRecord) => void = () => {},
  ) {
    this.table = parent.appendChild(element(rowsOf(null)));
    const isText = setup.savedFormat === 'docx';
    this.notes = new CheckBox({
      el: parent.appendChild(document.createElement('div')),
      labelText: isText ? t.textWithNotes : t.textWithSlideNotes,
      value: true,
    });
    // Each change of the checkbox counts anew.
    this.notes.on('change', () => void this.fill());
  }

  /**
   * Without a record the former numbers stay, and the owner isn't told.
   */
  async fill(): Promise<void> {
    const record = await this.count(this.notes.isChecked());
    if (!record) return;
    const filled = element(rowsOf(record));
    this.table.replaceWith(filled);
    // The new element must be remembered: otherwise the next count would replace one that is no
    // longer on the page, and the numbers shown would never change again.
    this.table = filled;
    this.onCounted(record);
  }
}

/** How much there is of the document, or of what is selected. */
export class StatisticsDialog extends Window {
  readonly #table: StatisticsTable;

  constructor(count: CountWords) {
    super({ title: t.textTitle, width: 320, buttons: ['ok'], tpl: html`<div class="statistics-dialog"></div>` });
    // The table is put into the dialog's own markup, so that has to be rendered first.
    this.render();
    this.#table = new StatisticsTable(this.getChild('.statistics-dialog')!, count, ({ isOfSelection }) => {
      if (isOfSelection) this.setTitle(t.textSelection);
    });
    void this.#table.fill();
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  /**
   * The checkbox comes before the footer buttons.
   */
  override getFocusedComponents(): ReturnType<Window['getFocusedComponents']> {
    return [this.#table.notes, ...this.getFooterButtons()];
  }
}
