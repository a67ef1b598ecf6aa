/*
 * Checks how the store of drawings is read and loaded, and which shade a light shape gets in the
 * gallery. The stores are built byte by byte with small helpers, and the network and the page's
 * address are replaced by stubs, so no real files are needed.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { g_clr_accent1 } from '../../base/codes/schemeColors.ts';
import { CColorModifiers } from '../../format/colors/CColorModifiers.ts';
import { CreateSchemeUnicolorWithMods } from '../../format/colors/CUniColor.ts';
import { CreateUniFillByUniColor } from '../../format/fills/createFill.ts';
import { CLn } from '../../format/lines/CLn.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { CSmartArtBinCache } from './CSmartArtBinCache.ts';
import { showContrast } from './contrast.ts';

afterEach(() => vi.unstubAllGlobals());

/**
 * Four bytes with the lowest first, enough for values up to 255.
 */
const long = (value: number): number[] => [value, 0, 0, 0];
const entry = (type: number, shift: number): number[] => [type, ...long(shift)];
const store = (...table: number[][]): Uint8Array<ArrayBuffer> => {
  const entries = table.flat();
  // A skipped byte, the length 3 and the bytes 1, 2, 3; then another skipped byte, the table's
  // length in bytes and its entries. Two entries of five bytes make 10.
  return new Uint8Array([0, ...long(3), 1, 2, 3, 0, ...long(entries.length), ...entries]);
};

test.each<[string, Uint8Array, Record<number, number>]>([
  ['two entries', store(entry(7, 1), entry(9, 2)), { 7: 1, 9: 2 }],
  ['a later entry for the same type', store(entry(7, 1), entry(7, 2)), { 7: 2 }],
  ['none', store(), {}],
])('a store of drawings with %s', (_name, bytes, shifts) => {
  const cache = new CSmartArtBinCache();
  cache.initDrawingFromBin(bytes);
  expect(cache.drawingBin).toEqual({ bin: new Uint8Array([1, 2, 3]), shifts });
  // Where the table doesn't name type 7, the answer is null although the bytes are there.
  expect(cache.getDrawingInfo(7)).toEqual(7 in shifts ? { bin: cache.drawingBin.bin, pos: shifts[7] } : null);
});

test('all who wait share one request, and after a failure the next one tries again', async () => {
  const answers = [new Response(null, { status: 500 }), new Response(store(entry(7, 1)))];
  const fetch = vi.fn(async () => answers.shift()!);
  vi.stubGlobal('fetch', fetch);
  vi.stubGlobal('location', { href: 'http://host/a/ombrel/apps/documenteditor/main/index.html' });
  const cache = new CSmartArtBinCache();
  // The second call comes while the first is still loading, so both get the one failure.
  const both = await Promise.allSettled([cache.checkLoadDrawing(), cache.checkLoadDrawing()]);
  expect(both.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  expect(fetch).toHaveBeenCalledTimes(1);
  await cache.checkLoadDrawing();
  // The bytes are there by now, so this call asks for nothing and the count stays at two.
  await cache.checkLoadDrawing();
  expect(fetch).toHaveBeenCalledTimes(2);
  expect(String(fetch.mock.lastCall?.at(0))).toBe(
    'http://host/a/pravik/common/SmartArts/SmartArtDrawing/SmartArtDrawings.bin',
  );
});

test('a light arrow without a line is seen in the gallery, and what is light within a line stays white', () => {
  const shades = [null, new CLn()].map((ln) => {
    const spPr = new CSpPr();
    const mods = new CColorModifiers();
    // Keeps 40 % of the lightness and adds 60 %, which gives a pale tint of the accent.
    mods.addMod('lumMod', 40_000);
    mods.addMod('lumOff', 60_000);
    spPr.setFill(CreateUniFillByUniColor(CreateSchemeUnicolorWithMods(g_clr_accent1, mods)));
    if (ln) spPr.setLn(ln);
    showContrast(spPr);
    spPr.Fill!.calculate(null, null, null, null, null);
    return spPr.Fill!.getRGBAColor().R;
  });
  // The same tint lies below the limit of 255 that holds without a line, but not below the 180
  // that holds with one.
  expect(shades).toEqual([211, 255]);
});
