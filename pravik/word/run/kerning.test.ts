/*
 * Checks that the size from which on letters are kerned outlives the copy of a run into a drawing
 * and back into a document.
 */
import { beforeEach, expect, test } from 'vitest';
import { useHistory } from '../../../tests/editing.ts';
import { c_oSerProp_rPrType } from '../../common/base/codes/binary/documentProperties.ts';
import { RunAttribute } from '../../common/base/codes/binary/presentationBinary.ts';
import { keepItem, keptOf } from '../../common/base/records/keptItems.ts';
import { keptUnder } from '../../common/shapes/binary/DrawingRecord.ts';
import { CopyRunToPPTX } from '../../common/shapes/transfer/toSlides.ts';
import { CheckWordRunPr } from '../../common/shapes/transfer/toWord.ts';
import { Paragraph } from '../paragraph/Paragraph.ts';
import { ParaRun } from './ParaRun.ts';

beforeEach(useHistory);

/**
 * Int32Array takes the byte order of the machine, while convertKerning writes the lowest byte
 * first: the two agree where the machine does the same.
 */
const bytesOf = (value: number): Uint8Array => new Uint8Array(new Int32Array([value]).buffer);

test('letters of a document are kerned from the same size on in a drawing, and back in a document', () => {
  const run = new ParaRun(new Paragraph());
  // 28 half points are 14 points, which a drawing counts as 1400 hundredths. Each list must hold
  // just one item, so the size in the units of the other side may not stay beside the new one.
  keepItem(run.Pr, c_oSerProp_rPrType.KernHps, bytesOf(28));
  const drawn = CopyRunToPPTX(run, null).Pr;
  expect(keptOf(drawn)).toEqual([{ item: keptUnder(RunAttribute.Kern), bytes: bytesOf(1400) }]);
  expect(keptOf(CheckWordRunPr(drawn)!)).toEqual([{ item: c_oSerProp_rPrType.KernHps, bytes: bytesOf(28) }]);
});
