import type { ParaDrawing } from '../../../word/drawing/ParaDrawing.ts';
import type { CParagraphContentPos } from '../../../word/paragraph/caret/CParagraphContentPos.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import type { CRunFootnoteReference } from '../../../word/run/elements/noteReferences.ts';
import type { CTableRow } from '../../../word/table/CTableRow.ts';
import { para_EndnoteReference } from '../../base/codes/paraItems.ts';
import {
  align_Center,
  align_Justify,
  align_Left,
  align_Right,
  vertalign_Baseline,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '../../base/codes/textFormatting.ts';
import { markedText, nameThings, say, signOfThing, type TextSelectionState } from './descriptions.ts';

/** What surrounds a paragraph, from the outside to the inside: notes and margins of the page, and its place in a table. */
function placesOf(paragraph: Paragraph): string[] {
  const { Parent: parent } = paragraph;
  const margin = parent?.getHdrFtrType?.();
  const places = margin ? [say(margin === 'header' ? 'Header' : 'Footer')] : [];
  if (parent?.IsFootnote?.()) places.push(say(parent.IsEndnote?.() ? 'Endnote' : 'Footnote'));
  for (const { Class, Position } of paragraph.GetDocumentPositionFromObject()) {
    const { Table, Index } = Class as Partial<CTableRow>;
    if (!Table || Index === undefined) continue;
    const size = [Table.GetRowsCount(), Table.TableGrid.length].map(String);
    places.push(say('Table of %1 rows and %2 columns', ...size));
    places.push(say('Row %1', String(Index + 1)), say('Column %1', String(Position + 1)));
  }
  return places;
}

/** A heading, or an item of a list. */
function kindOf(paragraph: Paragraph): string {
  const level = paragraph.GetOutlineLvl();
  const heading = level === undefined ? '' : say('Heading %1', String(level + 1));
  const isBulleted = paragraph.getNumberingLevel(paragraph.GetNumPr())?.IsBulleted();
  return [heading, isBulleted ? say('Bullet') : paragraph.GetNumberingText()].filter(Boolean).join(' ');
}

const formats = { Bold: 'Bold', Italic: 'Italic', Underline: 'Underline', Strikeout: 'Strikethrough' } as const;

export function letterFormatsOf(
  look: { readonly [Name in keyof typeof formats]?: unknown } | null | undefined,
): string[] {
  const names = Object.entries(formats) as [keyof typeof formats, string][];
  return names.filter(([name]) => look?.[name]).map(([, format]) => say(format));
}

/** The look of text has these, that of cells doesn't. */
const heights: Readonly<Record<number, string>> = {
  [vertalign_SuperScript]: 'Superscript',
  [vertalign_SubScript]: 'Subscript',
};

const sides: Readonly<Record<number, string>> = {
  [align_Left]: 'Aligned left',
  [align_Right]: 'Aligned right',
  [align_Center]: 'Centered',
  [align_Justify]: 'Justified',
};

function looksOf(paragraph: Paragraph, size: number | undefined): string[] {
  const side = sides[paragraph.GetCalculatedParaPr()?.Jc ?? align_Left];
  return [size ? say('%1 points', String(size)) : '', side ? say(side) : ''];
}

function nameOf(thing: ParaDrawing | CRunFootnoteReference): string {
  if ('GraphicObj' in thing) return thing.GraphicObj?.getSpeechDescription() ?? '';
  return `${say(thing.Type === para_EndnoteReference ? 'Endnote' : 'Footnote')} ${thing.Number}`;
}

/** All text of a paragraph, what was removed marked as such, and what stands in it that is no text, or more than text. */
function contentOf(paragraph: Paragraph): Required<Pick<TextSelectionState, 'text' | 'things' | 'marks'>> {
  const things: string[] = [];
  const text = paragraph.textBetween(paragraph.Get_StartPos(), paragraph.Get_EndPos(false), {
    WithRemoved: true,
    signOf: (thing) => signOfThing(things.push(nameOf(thing)) - 1),
  });
  return { text, things, marks: paragraph.getTextMarks(oneSign) };
}

/** As many signs as there are, whatever they are. */
const oneSign = { WithRemoved: true, signOf: () => signOfThing(0) };
const lengthTo = (paragraph: Paragraph, place: CParagraphContentPos): number =>
  paragraph.textBetween(paragraph.Get_StartPos(), place, oneSign).length;

/** The text between two places as it is read aloud. */
export function readText(paragraph: Paragraph, from: CParagraphContentPos, to: CParagraphContentPos): string {
  const { text, things, marks } = contentOf(paragraph);
  return nameThings(markedText(text, marks, lengthTo(paragraph, from), lengthTo(paragraph, to)), things);
}

/** What a screen reader tells of the paragraph with the cursor. */
export function textStateOf(paragraph: Paragraph): TextSelectionState {
  const isSelected = paragraph.Selection.Use;
  const cursor = isSelected ? paragraph.getSelectionEndPos() : paragraph.Get_ParaContentPos();
  // The end of a line and the start of the next one are the same place: the cursor knows where it stands.
  const { Line } = paragraph.CurPos;
  const line = isSelected || !paragraph.Lines[Line] ? paragraph.lineOfPosition(cursor)[0] : Line;
  const hasLines = paragraph.Lines[line]?.Ranges.length;
  const content = contentOf(paragraph);
  const at = lengthTo(paragraph, cursor);
  const letters = paragraph.GetCalculatedTextPr();
  const height = heights[letters?.VertAlign ?? vertalign_Baseline];
  return {
    kind: 'text',
    paragraphId: paragraph.Id,
    ...content,
    places: placesOf(paragraph),
    paragraphKind: kindOf(paragraph),
    letterFormats: [...letterFormatsOf(letters), ...(height ? [say(height)] : [])],
    looks: looksOf(paragraph, letters?.FontSize),
    siblings: paragraph.Parent?.Content.length ?? 0,
    anchor: isSelected ? lengthTo(paragraph, paragraph.getSelectionStartPos()) : at,
    cursor: at,
    lineStart: hasLines ? lengthTo(paragraph, paragraph.Get_StartRangePos2(line, 0)) : 0,
    lineEnd: hasLines
      ? Math.min(content.text.length, lengthTo(paragraph, paragraph.GetLineEndPos(line)))
      : content.text.length,
    isMisspelled: paragraph
      .GetSpellChecker()
      .Elements.some((word) => word.IsWrong() && word.CheckPositionInside(cursor)),
  };
}
