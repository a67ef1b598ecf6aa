/*
 * Swaps note elements of one kind for the other in a run's content, and moves the run's character
 * style along when it is the default one for the old kind. Each new element is tied to the note
 * passed in.
 */
import {
  para_EndnoteRef,
  para_EndnoteReference,
  para_FootnoteRef,
  para_FootnoteReference,
} from '../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { StyleSource } from '../document/documentServices.ts';
import type { CFootEndnote } from '../notes/CFootEndnote.ts';
import {
  CRunEndnoteRef,
  CRunEndnoteReference,
  CRunFootnoteRef,
  CRunFootnoteReference,
} from './elements/noteReferences.ts';
import type { ParaRun } from './ParaRun.ts';

export const runNotes = methodsOf<ParaRun>()({
  /** Makes footnotes of endnotes, or the other way: the references here, and the mark at the start of a note. */
  ConvertFootnoteType(isToFootnote: boolean, styles: StyleSource, note: CFootEndnote | null): void {
    // With isToFootnote set, the endnote types are the ones searched for, since they are what gets
    // replaced.
    const [reference, mark] = isToFootnote
      ? [para_EndnoteReference, para_EndnoteRef]
      : [para_FootnoteReference, para_FootnoteRef];
    // The loop walks a copy because Content is edited on the way. One element goes out and one
    // comes in at the same position, so later positions still match.
    for (const [position, element] of [...this.Content].entries()) {
      let converted: CRunFootnoteReference | null = null;
      if (element.Type === mark) converted = isToFootnote ? new CRunFootnoteRef(note) : new CRunEndnoteRef(note);
      else if (element.Type === reference) {
        const { CustomMark } = element as CRunFootnoteReference;
        converted = new (isToFootnote ? CRunFootnoteReference : CRunEndnoteReference)(note, CustomMark);
      }
      if (!converted) continue;
      this.RemoveFromContent(position, 1);
      this.AddToContent(position, converted);
    }
    const [source, target] = [styles.GetDefaultEndnoteReference?.(), styles.GetDefaultFootnoteReference?.()];
    const [from, to] = isToFootnote ? [source, target] : [target, source];
    if (from && this.GetRStyle() === from) this.SetRStyle(to);
  },
});
