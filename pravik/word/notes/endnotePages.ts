import type { CFootEndnote } from './CFootEndnote.ts';
import type { CFootEndnotePage } from './notePages.ts';

/** The endnotes whose references stand on a page of the text, in their order, with the section and column of each. */
export class CEndnotePage {
  Endnotes: CFootEndnote[] = [];
  EndnotesPos: { Section: number; Column: number }[] = [];
  /** The column being laid out. */
  CurSection = 0;
  CurColumn = 0;
  /** The sections whose endnotes stand on the page. */
  Sections: number[] = [];

  Copy(): CEndnotePage {
    const copy = new CEndnotePage();
    const { Endnotes, EndnotesPos, Sections } = this;
    return Object.assign(copy, { Endnotes: [...Endnotes], EndnotesPos: [...EndnotesPos], Sections: [...Sections] });
  }

  /** A column is laid out, perhaps again: what it and those behind it brought is not known any more. */
  ResetColumn(section: number, column: number): void {
    this.CurSection = section;
    this.CurColumn = column;
    const first = this.EndnotesPos.findIndex(
      ({ Section, Column }) => Section > section || (Section === section && Column >= column),
    );
    if (first === -1) return;
    this.Endnotes.length = first;
    this.EndnotesPos.length = first;
  }

  /** The notes of a line. A line that is laid out again has them already. */
  AddEndnotes(notes: readonly CFootEndnote[]): void {
    let start = 0;
    for (const note of notes) {
      const place = { Section: this.CurSection, Column: this.CurColumn };
      let isKnown = false;
      for (let index = start; index < this.Endnotes.length; index++) {
        if (this.Endnotes[index] !== note) continue;
        this.EndnotesPos[index] = place;
        start = index + 1;
        isKnown = true;
      }
      if (isKnown) continue;
      this.Endnotes.push(note);
      this.EndnotesPos.push(place);
    }
  }

  /** Keeps only some notes. */
  filter(isKept: (note: CFootEndnote, place: { Section: number; Column: number }) => boolean): void {
    const kept = this.Endnotes.map((note, index) => isKept(note, this.EndnotesPos[index]!));
    this.Endnotes = this.Endnotes.filter((_, index) => kept[index]);
    this.EndnotesPos = this.EndnotesPos.filter((_, index) => kept[index]);
  }
}

/** The endnotes that stand behind the text of a section. */
export class CEndnoteSection {
  Endnotes: CFootEndnote[] = [];
  /** By page. */
  Pages: Record<number, CFootEndnotePage> = {};
}
