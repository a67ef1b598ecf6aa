import { break_Line } from '../../common/base/codes/paraItems.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import type { BlockElement } from '../document/documentServices.ts';
import { controlsAround } from '../document/forms/findControl.ts';
import type { NearPosition } from '../paragraph/caret/nearPosition.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import { CRunBreak } from '../run/elements/CRunBreak.ts';
import type { CSelectedContent } from './CSelectedContent.ts';

/** The text of a paragraph, without its label and what parts it from others. */
export const textAlone = {
  ParaSeparator: '',
  NewLineSeparator: '\n',
  TabSymbol: '\t',
  TableCellSeparator: '',
  TableRowSeparator: '',
  Numbering: false,
};

/** Puts the words of other blocks in the place of a text as if somebody typed them: they look as it did. */
export function replaceWords(text: CDocumentContentBase, blocks: readonly BlockElement[]): void {
  const isFree = text.GetFirstParagraph()?.isRtlForText(true);
  text.SetApplyToAll(true);
  text.Remove(1);
  text.SetApplyToAll(false);
  text.MoveCursorToEndPos(false);
  for (const [index, block] of blocks.entries()) {
    if (index > 0) text.AddNewParagraph();
    text.GetCurrentParagraph(true)?.AddText(block.GetText(textAlone));
  }
  for (const paragraph of text.GetAllParagraphs()) {
    paragraph.runAsItsText(isFree);
    paragraph.markDirections();
  }
}

/**
 * The control at a place that takes nothing but text of what comes in: it is made for plain text, or it stands within a
 * paragraph, which blocks would part.
 */
export function plainControlAt(
  { Paragraph: paragraph, ContentPos }: NearPosition,
  { Elements }: CSelectedContent,
): ContentControl | null {
  const isControl = (item: CParagraphContentBase): boolean => 'GetContentControlPr' in item;
  const inline = paragraph.GetClassesByPos(ContentPos).findLast(isControl) as ContentControl | undefined;
  const control = inline ?? controlsAround(paragraph).next().value;
  if (!control || control.IsPicture() || control.IsDropDownList()) return null;
  const [first, ...others] = Elements;
  const hasBlocks = others.length > 0 || first?.SelectedAll === true || first?.Element.IsParagraph() === false;
  return control.isPlain() || (inline && hasBlocks) ? control : null;
}

/** Writes a text at a place as if somebody typed it; where there are no lines, it becomes one. */
export function pastePlainText(control: ContentControl, place: NearPosition, text: string): void {
  let { Paragraph: paragraph, ContentPos: position } = place;
  const isPrompt = control.IsBlockLevel() && control.IsPlaceHolder();
  if (isPrompt) {
    control.ReplacePlaceHolderWithContent(true);
    paragraph = (control as ContentControl & { GetFirstParagraph(): typeof paragraph }).GetFirstParagraph();
    position = paragraph.Get_StartPos();
  }
  paragraph.RemoveSelection();
  paragraph.Set_ParaContentPos(position, false, -1, -1, false);
  const lines = text.replace(/[\r\n]+$/, '').split(/\r\n?|\n/);
  for (const [index, line] of (control.hasLines() ? lines : [lines.join(' ')]).entries()) {
    if (index > 0) paragraph.Add(new CRunBreak(break_Line));
    if (line) paragraph.AddText(line);
  }
  paragraph.Document_SetThisElementCurrent(false);
  if (isPrompt) control.endTemporary();
}
