import { methodsOf } from '../../common/base/methods.ts';
import type { TopContent } from '../document/documentServices.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import type { CComplexField } from './CComplexField.ts';
import type { ParaFieldChar } from './ParaFieldChar.ts';

/** The way from the topmost content to the place before or behind a character. */
function positionOf(char: ParaFieldChar | null, isBehind: boolean): DocumentPosition | null {
  const run = char?.GetRun();
  const way = run?.GetDocumentPositionFromObject();
  if (!run || !way?.length) return null;
  return [...way, { Class: run, Position: char!.GetInRunPos() + (isBehind ? 1 : 0) }];
}

/** Selects what belongs to a field, and says where it is. */
export const fieldSelection = methodsOf<CComplexField>()({
  GetTopDocumentContent(): TopContent | null {
    return this.BeginChar?.GetParagraph()?.Parent?.GetTopDocumentContent() ?? null;
  },

  selectBetween(start: DocumentPosition | null, end: DocumentPosition | null): void {
    const content = this.GetTopDocumentContent();
    if (!content || !start || !end) return;
    this.LogicDocument?.RemoveSelection?.();
    content.SetSelectionByContentPositions?.(start, end);
  },

  /** Without a value this is the place where one would go. */
  SelectFieldValue(): void {
    const end = positionOf(this.EndChar, false);
    this.selectBetween(this.SeparateChar ? positionOf(this.SeparateChar, true) : end, end);
  },
  SelectFieldCode(): void {
    this.selectBetween(positionOf(this.BeginChar, true), positionOf(this.SeparateChar ?? this.EndChar, false));
  },
  SelectField(): void {
    this.selectBetween(positionOf(this.BeginChar, false), positionOf(this.EndChar, true));
  },

  GetStartDocumentPosition(): DocumentPosition | null {
    return positionOf(this.BeginChar, false);
  },
  GetEndDocumentPosition(): DocumentPosition | null {
    return positionOf(this.EndChar, true);
  },

  /** The paragraphs that hold its characters: a command asks whether they are free. */
  GetRelatedParagraphs(): Paragraph[] {
    const chars = this.IsValid() ? [this.BeginChar, this.SeparateChar, this.EndChar] : [];
    return [...new Set(chars.flatMap((char) => char?.GetParagraph() ?? []))];
  },
});
