/*
 * Checks that header and footer pictures survive being written to the sheet's bytes and read back,
 * one for each section.
 */
import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../../word/index.ts';
import '../index.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import { headerPicturesOf, withHeaderPictures } from './CLegacyDrawingHF.ts';

it('keeps a picture for each section, and replaces one by another', () => {
  const { ws } = makeWorkbook();
  ws.kept = withHeaderPictures(ws, {
    LH: { src: 'a.png', width: 30, height: 10 },
    CFFIRST: { src: 'b.png', width: 5, height: 5 },
  });
  // The result has to be assigned, as the call leaves the sheet alone. LH keeps its place before
  // CFFIRST.
  ws.kept = withHeaderPictures(ws, { LH: { src: 'c.png', width: 8, height: 4 } });
  const { drawings } = headerPicturesOf(ws);
  expect(drawings.map(({ id, size, pictures }) => [id, size.w, size.h, ...Object.keys(pictures)])).toEqual([
    ['LH', 8, 4, 'c.png'],
    ['CFFIRST', 5, 5, 'b.png'],
  ]);
  expect(headerPicturesOf(ws).getDrawingById('RH')).toBeNull();
  // RH has no picture, which doesn't hinder removing LH.
  ws.kept = withHeaderPictures(ws, {}, ['LH', 'RH']);
  expect(headerPicturesOf(ws).drawings.map(({ id }) => id)).toEqual(['CFFIRST']);
  ws.kept = withHeaderPictures(ws, {}, ['CFFIRST']);
  // Without pictures the whole item goes, not just its content.
  expect(ws.kept).toEqual([]);
});
