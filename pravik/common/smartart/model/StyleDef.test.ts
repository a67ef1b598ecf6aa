/*
 * Writes a style definition with one label to bytes and reads it back, to show that bytes kept
 * with the text properties of the label survive the way through a whole text body and back.
 */
import { beforeAll, expect, test } from 'vitest';
import '../../../word/index.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { FileStream } from '../../base/memory/FT_Stream2.ts';
import { keepItem, keptOf, keptText } from '../../base/records/keptItems.ts';
import { CBodyPr } from '../../format/text/CBodyPr.ts';
import { BinaryPPTYLoader } from '../../shapes/binary/BinaryPPTYLoader.ts';
import { CBinaryFileWriter } from '../../shapes/binary/CBinaryFileWriter.ts';
import { keptChild } from '../../shapes/binary/DrawingRecord.ts';
import { ofText, StyleDef, StyleDefStyleLbl, styleDef } from './StyleDef.ts';

beforeAll(useFontPack);

test('how deep the letters of a label are, which only files know, goes back into them', () => {
  const label = new StyleDefStyleLbl();
  label.name = 'node1';
  label.txPr = new CBodyPr();
  // The number carries the ofText bit, as it would after reading. Without the bit, the writer
  // wouldn't hand these bytes to the text body.
  keepItem(label.txPr, keptChild(keptText) | ofText, new Uint8Array([1, 2, 3]));
  const definition = new StyleDef();
  definition.addToLstStyleLbl(label);
  const writer = new CBinaryFileWriter();
  writer.WriteRecord1(0, definition, (value) => styleDef.write(writer, value));
  const reader = new BinaryPPTYLoader();
  reader.stream = new FileStream(writer.GetDataUint8());
  // Steps over the type byte that WriteRecord1 put first, as styleDef.read starts behind it.
  reader.stream.Skip2(1);
  const [read] = styleDef.read(reader).getStyleLblList();
  expect(keptOf(read!.txPr!)).toEqual(keptOf(label.txPr));
});
