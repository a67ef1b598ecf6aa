import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import type { TextSelectionState } from './descriptions.ts';

/** What a screen reader tells of the paragraph with the cursor. */
export function textStateOf(paragraph: Paragraph): TextSelectionState {
  const isSelected = paragraph.Selection.Use;
  const cursor = isSelected ? paragraph.getSelectionEndPos() : paragraph.Get_ParaContentPos();
  const start = paragraph.Get_StartPos();
  const lengthTo = (place: typeof start): number => paragraph.textBetween(start, place).length;
  // The end of a line and the start of the next one are the same place: the cursor knows where it stands.
  const { Line } = paragraph.CurPos;
  const line = isSelected || !paragraph.Lines[Line] ? paragraph.lineOfPosition(cursor)[0] : Line;
  const hasLines = paragraph.Lines[line]?.Ranges.length;
  const text = paragraph.textBetween(start, paragraph.Get_EndPos(false));
  const at = lengthTo(cursor);
  return {
    kind: 'text',
    paragraphId: paragraph.Id,
    text,
    anchor: isSelected ? lengthTo(paragraph.getSelectionStartPos()) : at,
    cursor: at,
    lineStart: hasLines ? lengthTo(paragraph.Get_StartRangePos2(line, 0)) : 0,
    lineEnd: hasLines ? Math.min(text.length, lengthTo(paragraph.GetLineEndPos(line))) : text.length,
    isMisspelled: paragraph
      .GetSpellChecker()
      .Elements.some((word) => word.IsWrong() && word.CheckPositionInside(cursor)),
  };
}
