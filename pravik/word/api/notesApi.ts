import { methodsOf } from '../../common/base/methods.ts';
import type { CKweFootnotePr } from '../interface/CKweFootnotePr.ts';
import type { kwe_docs_api } from './kwe_docs_api.ts';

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
