/*
 * Describes the numbering and position of notes as a record of four optional binary properties.
 * Footnotes and endnotes share the type and differ only in their defaults, which are built once
 * here as shared objects, so writing to either would change it for everyone who reads it.
 */
import {
  c_oKweEndnotePos,
  c_oKweFootnotePos,
  section_footnote_RestartContinuous,
} from '../../common/base/codes/binary/documentProperties.ts';
import { c_oKweNumberingFormat } from '../../common/base/codes/numberingFormats.ts';
import { byte, long } from '../../common/base/records/kinds.ts';
import { wordRecord } from '../../common/base/records/wordRecord.ts';

/** How the notes of a section, or of a document, are numbered and where they stand. */
export class FootnotePr extends wordRecord({ NumFormat: long, NumRestart: byte, NumStart: long, Pos: byte }) {
  InitDefault(): void {
    this.NumFormat = c_oKweNumberingFormat.Decimal;
    this.NumRestart = section_footnote_RestartContinuous;
    this.NumStart = 1;
    this.Pos = c_oKweFootnotePos.PageBottom;
  }

  InitDefaultEndnotePr(): void {
    // Restart and first number stay as for footnotes; only format and position are replaced, so
    // this call has to come first.
    this.InitDefault();
    this.NumFormat = c_oKweNumberingFormat.LowerRoman;
    this.Pos = c_oKweEndnotePos.DocEnd;
  }
}

const started = (start: (pr: FootnotePr) => void): FootnotePr => {
  const pr = new FootnotePr();
  start(pr);
  return pr;
};

/** What holds where nobody says anything. */
export const defaultFootnotePr = started((pr) => pr.InitDefault());
export const defaultEndnotePr = started((pr) => pr.InitDefaultEndnotePr());
