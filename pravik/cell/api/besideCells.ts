/*
 * Tells in which places besides cells a searched text still stands: sheet names, defined names,
 * headers and footers, drawings and comments. The words of all places are collected first, then
 * `isFound` is asked about them, and the answer names places, not single finds.
 */
import { c_oKweGetDefinedNamesList } from '../../common/base/codes/definedNames.ts';
import { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import { textsOf } from '../../common/shapes/objects/text/drawingTexts.ts';
import type { PlaceBesideText } from '../../word/search/besideText.ts';
import { readPrintSettings } from '../binary/printItems.ts';
import { commentsOf, shownComment } from '../comments/CellComment.ts';
import { getDefinedNamesWB } from '../names/definedNames.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';

type Words = readonly string[];

/**
 * Entries without a graphic object drop out. Titles of charts are fetched separately and joined to
 * the other texts. Each paragraph is a word list entry of its own, so a text that runs over two
 * paragraphs isn't found.
 */
function drawnWords(ws: Worksheet): Words {
  const drawings = ws.Drawings.flatMap(({ graphicObject }) => graphicObject ?? []);
  const titles = drawings.flatMap((drawing) => (drawing instanceof CChartSpace ? drawing.getTitleTexts() : []));
  return [...textsOf(drawings, true), ...titles].flatMap((text) =>
    text.GetAllParagraphs({ All: true }).map((paragraph) => paragraph.GetText()),
  );
}

function headerWords(ws: Worksheet): Words {
  const { oddHeader, oddFooter, evenHeader, evenFooter, firstHeader, firstFooter } = readPrintSettings(ws);
  return [oddHeader, oddFooter, evenHeader, evenFooter, firstHeader, firstFooter];
}

/** Where else sheets say what has just been replaced in their cells. */
export function findBesideCells(
  workbook: Workbook,
  sheets: readonly Worksheet[],
  isFound: (text: string) => boolean,
): PlaceBesideText[] {
  // Defined names come from the whole workbook, the rest only from the given sheets.
  const words: Partial<Record<PlaceBesideText, Words>> = {
    sheets: sheets.map((ws) => ws.getName()),
    names: getDefinedNamesWB(workbook, c_oKweGetDefinedNamesList.All).map(({ Name }) => Name),
    headers: sheets.flatMap(headerWords),
    drawings: sheets.flatMap(drawnWords),
    comments: sheets.flatMap((ws) =>
      commentsOf(ws).flatMap((comment) => shownComment(ws, comment).said.map(({ text }) => text)),
    ),
  };
  // A place appears once however often it matches, in the order of the keys above; without a match
  // the list is empty.
  return Object.entries(words).flatMap(([place, texts]) => (texts.some(isFound) ? [place as PlaceBesideText] : []));
}
