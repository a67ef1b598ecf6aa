/*
 * Answers for a single paragraph the calls that a command makes on document content, by acting on
 * the paragraph itself.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { CurrentParagraphOptions } from '../document/elementCursor.ts';
import type { Paragraph } from './Paragraph.ts';
import type { Addable } from './paragraphEditing.ts';

/** The paragraph as an element of its content, which commands reach like any other. */
export const paragraphElement = methodsOf<Paragraph>()({
  GetCurrentParagraph(
    _isIgnoringSelection?: boolean,
    into?: Paragraph[] | null,
    _options?: CurrentParagraphOptions,
  ): Paragraph | null {
    // With a list, the paragraph is appended and the result is null; callers read one or the
    // other.
    into?.push(this);
    return into ? null : this;
  },

  AddToParagraph(item: Addable, _isRecalculate?: boolean): void {
    this.Add(item);
  },

  SetApplyToAll(isAll: boolean): void {
    this.ApplyToAll = isAll;
  },

  SetParagraphStyle(name: string): void {
    const id = this.Get_Styles()?.GetStyleIdByName?.(name);
    // An unknown name yields no id and changes nothing.
    if (id) this.Style_Add(id, false);
  },
});
