/*
 * Sets the place, number format, start and restart of footnotes and endnotes, on one page for
 * either kind. Both pages are built by the same loop, and their fields write into one record for
 * each kind, which starts out empty. On confirmation a record goes to the editor only if something
 * was put into it. A button on each page turns the notes of that kind into the other, after
 * setting what was changed so far.
 */
import {
  c_oKweEndnotePos,
  c_oKweFootnotePos,
  section_footnote_RestartContinuous,
  section_footnote_RestartEachPage,
  section_footnote_RestartEachSect,
} from '#pravik/common/base/codes/binary/documentProperties.ts';
import { c_oKweNumberingFormat as formats } from '#pravik/common/base/codes/numberingFormats.ts';
import { CKweFootnotePr } from '#pravik/word/interface/CKweFootnotePr.ts';
import { Button } from '../../../../../common/main/lib/component/Button.ts';
import { html } from '../../../../../common/main/lib/core/markup.ts';
import {
  type Choice,
  type DialogPage,
  FieldsDialog,
  fieldRow,
} from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { referencesTexts as t } from './texts.ts';

/**
 * Drives the type, the pages and the loop in the constructor. The names also become parts of class
 * names and are passed to the editor.
 */
const kinds = ['footnote', 'endnote'] as const;
type Kind = (typeof kinds)[number];

/**
 * The two kinds have separate sets of codes for their places, so an entry can't be moved from one
 * list to the other.
 */
const places: Readonly<Record<Kind, readonly Choice<number>[]>> = {
  footnote: [
    [c_oKweFootnotePos.PageBottom, t.textPageBottom],
    [c_oKweFootnotePos.BeneathText, t.textBelowText],
  ],
  endnote: [
    [c_oKweEndnotePos.DocEnd, t.textDocEnd],
    [c_oKweEndnotePos.SectEnd, t.textSectEnd],
  ],
};
const numbers: readonly Choice<number>[] = [
  [formats.Decimal, '1, 2, 3'],
  [formats.LowerLetter, 'a, b, c'],
  [formats.UpperLetter, 'A, B, C'],
  [formats.LowerRoman, 'i, ii, iii'],
  [formats.UpperRoman, 'I, II, III'],
  [formats.Chicago, '*, †, ‡'],
];
const mostStart = 16_383;

/**
 * The class names are put together from the kind, such as 'footnote-start', and the constructor
 * builds the same names to find the places of its fields. Change them in both.
 */
const pageOf = (kind: Kind): DialogPage => ({
  id: `id-dlg-notes-${kind}`,
  caption: kind === 'footnote' ? t.textFootnotes : t.textEndnotes,
  content: html`${fieldRow(t.textPlace, `${kind}-place`)}${fieldRow(t.textFormat, `${kind}-format`)}
    ${fieldRow(t.textStart, `${kind}-start`)}${fieldRow(t.textRestart, `${kind}-restart`)}
    <div class="${kind}-all"></div><div class="${kind}-convert"></div>`,
});

/** Asks how footnotes and endnotes are numbered, and where they stand. Only what is changed is set. */
export class NotesSettingsDialog extends FieldsDialog {
  constructor(api: TextEditorApi) {
    // The fields show the present values but write only here, and only when changed, so a property
    // that nobody touched stays undefined.
    const changed = { footnote: new CKweFootnotePr(), endnote: new CKweFootnotePr() };
    // Switching this alone sets nothing, since apply looks only at the records.
    const isAll = { footnote: true, endnote: true };
    // Relies on a new record having no value other than undefined. Null or 0 would count as a
    // change.
    const isChanged = (record: CKweFootnotePr): boolean => Object.values(record).some((value) => value !== undefined);
    const apply = (): void => {
      if (isChanged(changed.footnote)) api.kwe_SetFootnoteProps(changed.footnote, isAll.footnote);
      if (isChanged(changed.endnote)) api.kwe_SetEndnoteProps(changed.endnote, isAll.endnote);
    };
    super({
      title: t.textNotesTitle,
      contentWidth: 320,
      pages: kinds.map(pageOf),
      handler: (result) => {
        if (result === 'ok') apply();
      },
    });
    for (const kind of kinds) {
      const record = changed[kind];
      // The properties may be missing; the fields then begin without a value.
      const present = kind === 'footnote' ? api.kwe_GetFootnoteProps() : api.kwe_GetEndnoteProps();
      const restarts: Choice<number>[] = [
        [section_footnote_RestartContinuous, t.textContinuous],
        [section_footnote_RestartEachSect, t.textEachSection],
      ];
      // Restarting on each page is offered for footnotes alone.
      if (kind === 'footnote') restarts.push([section_footnote_RestartEachPage, t.textEachPage]);
      this.choiceField(`${kind}-place`, t.textPlace, places[kind], present?.get_Pos(), (value) =>
        record.put_Pos(value),
      );
      this.choiceField(`${kind}-format`, t.textFormat, numbers, present?.get_NumFormat(), (value) =>
        record.put_NumFormat(value),
      );
      // The start is a whole number from 1 to mostStart, without a unit.
      this.numberField(`${kind}-start`, present?.get_NumStart(), (value) => record.put_NumStart(value), {
        defaultUnit: '',
        allowDecimal: false,
        minValue: 1,
        maxValue: mostStart,
        ariaLabel: t.textStart,
      });
      this.choiceField(`${kind}-restart`, t.textRestart, restarts, present?.get_NumRestart(), (value) =>
        record.put_NumRestart(value),
      );
      this.checkField(`${kind}-all`, t.strAllSections, true, (isOn) => {
        isAll[kind] = isOn;
      });
      const convert = new Button({
        parentEl: this.place(`${kind}-convert`),
        cls: 'btn-text-default',
        caption: kind === 'footnote' ? t.textAllToEndnotes : t.textAllToFootnotes,
        disabled: !api.kwe_hasNotes(kind),
        canFocused: true,
      });
      convert.on('click', () => {
        // The changes are set before the notes are converted, as the confirming button isn't
        // pressed on this way out.
        apply();
        // The first argument tells the direction: false turns footnotes into endnotes, true
        // endnotes into footnotes.
        api.kwe_ConvertNotes(kind === 'endnote', true);
        this.close();
      });
    }
  }
}
