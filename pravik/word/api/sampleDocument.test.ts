/*
 * Sends the sample document through its binary and back, lays out the result, and counts what
 * arrived. Fonts and history are set up before that.
 */
import { beforeAll, expect, test } from 'vitest';
import { useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { BinaryFileReader } from '../binary/BinaryFileReader.ts';
import { CDocument } from '../document/CDocument.ts';
import { writeSample } from './sampleDocument.ts';

beforeAll(useFontPack);
beforeAll(useHistory);

test('the text that nobody sees has what most documents have, and can be laid out', () => {
  const document = new CDocument();
  // Writer and reader get separate documents, so what is counted below has come through the
  // binary.
  new BinaryFileReader(document, false).Read(writeSample(new CDocument()));
  document.RecalculateAllAtOnce(true);
  const paragraphs = document.GetAllParagraphs({ All: true });
  const { Header, Footer } = document.Get_SectionHdrFtr(0, false, false);
  // The two list paragraphs are one bulleted and one numbered item; the two margins are a header
  // and a footer.
  expect({
    pages: document.Pages.length,
    lists: paragraphs.filter((paragraph) => paragraph.GetNumPr()?.IsValid()).length,
    tables: document.Content.filter((block) => block.IsTable()).length,
    drawings: document.GetAllDrawingObjects([]).length,
    margins: [Header, Footer].filter((margin) => margin !== null).length,
  }).toEqual({ pages: 1, lists: 2, tables: 1, drawings: 1, margins: 2 });
});
