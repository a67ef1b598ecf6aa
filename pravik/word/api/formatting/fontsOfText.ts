import type { Steps } from '../../../common/base/steps.ts';
import {
  type CFont,
  FontPickerByCharacter,
  type LettersInFonts,
} from '../../../common/fonts/selection/FontPickerByCharacter.ts';
import type { CTextPr, UsedFont } from '../../../common/formatting/text/CTextPr.ts';
import { textsOf } from '../../../common/shapes/objects/text/drawingTexts.ts';
import type { DocReadResult } from '../../binary/DocReadResult.ts';
import { facesOf } from '../../content/facesOf.ts';
import type { CDocument } from '../../document/CDocument.ts';
import type { CNumberingLvl } from '../../numbering/CNumberingLvl.ts';
import { GetNumberingSymbolsByFormat } from '../../numbering/formats/formatSymbols.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { HeaderFooterContent } from '../../sections/sectionServices.ts';
import { blocksOfFirstPage } from '../pages/firstPages.ts';

/**
 * The labels of the lists that are in use: most documents define many more, in fonts that nobody sees. A label looks like its
 * paragraph where its list says nothing else, so that it can be bold alone.
 */
function fontsOfLabels({ Numbering: numbering, theme }: CDocument, paragraphs: readonly Paragraph[]): CFont[] {
  // Of the paragraphs with one style, one mark and one place in a list, one tells for all.
  const keyOf = ({ Pr: { PStyle, NumPr }, TextPr }: Paragraph): string =>
    [PStyle, NumPr?.NumId, NumPr?.Lvl, TextPr.Value.getFontsKey()].join('/');
  const kinds = new Map(paragraphs.map((one) => [keyOf(one), one]));
  const levels = new Set<CNumberingLvl>();
  const looks: CTextPr[] = [];
  for (const paragraph of kinds.values()) {
    const { NumId, Lvl = 0 } = paragraph.GetNumPr() ?? {};
    const level = NumId ? numbering.GetNum(NumId)?.GetLvl(Lvl) : undefined;
    if (!level) continue;
    levels.add(level);
    looks.push(paragraph.GetNumberingTextPr());
  }
  for (const level of levels) {
    FontPickerByCharacter.getFontsByString(GetNumberingSymbolsByFormat(level.Format));
    for (const part of level.LvlText)
      if (part.IsText()) FontPickerByCharacter.getFontsByString(String(part.GetValue()));
  }
  const { fontScheme } = theme.themeElements;
  const labels = {
    Document_CreateFontMap(fonts: Record<string, UsedFont>): void {
      for (const look of looks) look.Document_CreateFontMap(fonts, fontScheme);
    },
  };
  return facesOf([labels]);
}

/** Paragraphs keep what they find: many take a while. Most look like others. */
export function* findFonts(paragraphs: readonly Paragraph[]): Steps {
  const known = new Map<string, Paragraph>();
  for (const paragraph of paragraphs) {
    const key = paragraph.getFontsKey();
    const like = key === null ? undefined : known.get(key);
    if (like) paragraph.FontMap = { ...like.FontMap };
    else paragraph.Document_CreateFontMap({});
    if (key !== null) known.set(key, paragraph);
    yield;
  }
}

const textsOfHeaders = ({ headers, footers }: DocReadResult): HeaderFooterContent[] =>
  [...headers, ...footers].map(({ headerFooter }) => headerFooter.Content);

/** The fonts in which a text is seen. */
export function fontsOf(document: CDocument, read: DocReadResult): CFont[] {
  const texts = [document, ...textsOfHeaders(read)];
  return [...facesOf(texts), ...fontsOfLabels(document, document.GetAllParagraphs({ All: true }))];
}

/** What its first page is seen in: each paragraph there needs fonts for its own letters alone. */
export function fontsOfStart(document: CDocument, read: DocReadResult): LettersInFonts[] {
  const texts = [...blocksOfFirstPage(document.Content), ...textsOfHeaders(read)];
  const drawings = texts.flatMap((text) => text.GetAllDrawingObjects([]));
  const inDrawings = textsOf(drawings.flatMap(({ GraphicObj }) => GraphicObj ?? []));
  const paragraphs = [...texts, ...inDrawings].flatMap((text) => text.GetAllParagraphs({ All: true }, []));
  const fonts = paragraphs.map((paragraph) => {
    const letters = new Set(Array.from(paragraph.GetText({ WithRemoved: true }), (letter) => letter.codePointAt(0)!));
    return { letters, fonts: facesOf([paragraph], letters) };
  });
  return [...fonts, { letters: new Set(), fonts: fontsOfLabels(document, paragraphs) }];
}
