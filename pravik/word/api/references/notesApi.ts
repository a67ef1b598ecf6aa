import { methodsOf } from '../../../common/base/methods.ts';
import type { CKweFootnotePr } from '../../interface/CKweFootnotePr.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

/** Footnotes and endnotes. */
export const notesApi = methodsOf<kwe_docs_api>()({
  /** Refers to a new footnote at the cursor; the mark stands in place of its number. */
  kwe_AddFootnote(mark?: string): void {
    const { logicDocument: document } = this;
    document?.whenStylesCame([document.Styles?.GetDefaultFootnoteText()], () => document.AddFootnote(mark));
  },
  kwe_AddEndnote(mark?: string): void {
    const { logicDocument: document } = this;
    document?.whenStylesCame([document.Styles?.GetDefaultEndnoteText()], () => document.AddEndnote(mark));
  },
  kwe_RemoveAllFootnotes(isFootnotes = true, isEndnotes = true): void {
    this.logicDocument?.RemoveAllFootnotes(isFootnotes, isEndnotes);
  },
  /** What the note at the cursor is; null for none. */
  kwe_GetNoteKind(): 'footnote' | 'endnote' | null {
    const { logicDocument: document } = this;
    const note = document?.IsDocumentEditor() ? document.getNoteAtCursor() : null;
    return note && (note.IsEndnote() ? 'endnote' : 'footnote');
  },
  kwe_hasNotes(kind: 'footnote' | 'endnote'): boolean {
    const { logicDocument: document } = this;
    const notes = kind === 'footnote' ? document?.Footnotes : document?.Endnotes;
    return (notes?.getList().length ?? 0) > 0;
  },
  /** Makes footnotes of endnotes, or the other way round: of the one at the cursor, or of all. */
  kwe_ConvertNotes(isToFootnotes: boolean, isAll = false): void {
    const { logicDocument: document } = this;
    const styles = document?.Styles;
    const style = isToFootnotes ? styles?.GetDefaultFootnoteText() : styles?.GetDefaultEndnoteText();
    document?.whenStylesCame([style], () => document.ConvertNotes(isToFootnotes, isAll));
  },
  /** Whether there was another note in that direction. */
  kwe_GotoFootnote(isNext: boolean): boolean {
    return this.logicDocument?.GotoFootnote(isNext) ?? false;
  },
  kwe_GotoEndnote(isNext: boolean): boolean {
    return this.logicDocument?.GotoEndnote(isNext) ?? false;
  },
  kwe_GetFootnoteProps(): CKweFootnotePr | null {
    return this.logicDocument?.GetFootnotePr() ?? null;
  },
  kwe_GetEndnoteProps(): CKweFootnotePr | null {
    return this.logicDocument?.GetEndnotePr() ?? null;
  },
  /** Changes the section with the cursor, or all of them. */
  kwe_SetFootnoteProps(props: CKweFootnotePr, isAll = false): void {
    this.logicDocument?.SetFootnotePr(props, isAll);
  },
  kwe_SetEndnoteProps(props: CKweFootnotePr, isAll = false): void {
    this.logicDocument?.SetEndnotePr(props, isAll);
  },
});
