/*
 * Checks which theme colour a header's codes give and which drawings of a small made-up sheet get
 * drawn, and in what frame. The second test opens its sheet once and sends the same drawings
 * through the screen and the paper way, with the drawing of shapes replaced by a recorder.
 */
import { expect, it, vi } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { openXlsx } from '../testing/files.ts';
import { readHeader } from '../view/printing/pageHeaders.ts';
import { SheetMetrics } from '../view/SheetMetrics.ts';
import { ShownDrawings } from './ShownDrawings.ts';

it('reads the colour of a theme in a header', () => {
  // The two digits after K are the theme colour, the signed three are hundredths of tint: 04-024
  // gives theme 4 and -0.24.
  const { L, R } = readHeader('&L&K01+000Title&R&K04-024x', { page: 1, pages: 1, sheet: '', file: '' });
  expect([L, R].map(([piece]) => piece!.text)).toEqual(['Title', 'x']);
  expect(R[0]!.format.c).toMatchObject({ theme: 4, tint: -0.24 });
});

it('leaves out hidden drawings, on paper also those for the screen, and lays turned ones into their cells', () => {
  const cell = (end: string, col: number, row: number): string =>
    `<xdr:${end}><xdr:col>${col}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${row}</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:${end}>`;
  const drawing = (name: string, attributes = '', client = '', rot = 0): string =>
    `<xdr:twoCellAnchor>${cell('from', 1, 1)}${cell('to', 2, 9)}<xdr:sp macro="" textlink=""><xdr:nvSpPr><xdr:cNvPr id="2" name="${name}"${attributes}/><xdr:cNvSpPr/></xdr:nvSpPr><xdr:spPr><a:xfrm rot="${rot}"><a:off x="0" y="0"/><a:ext cx="9" cy="9"/></a:xfrm><a:prstGeom prst="rect"/></xdr:spPr></xdr:sp><xdr:clientData${client}/></xdr:twoCellAnchor>`;
  // Angles count 60,000 to the degree, so this is a quarter turn.
  const drawings = [
    drawing('turned', '', '', 5_400_000),
    drawing('hidden', ' hidden="1"'),
    drawing('screen', '', ' fPrintsWithSheet="0"'),
  ];
  const sheet = openXlsx({
    sheet: '<sheetData/><drawing r:id="d"/>',
    sheetLinks: [['d', 'drawing', '../drawings/drawing1.xml']],
    parts: { 'xl/drawings/drawing1.xml': `<xdr:wsDr>${drawings.join('')}</xdr:wsDr>` },
  }).getWorksheet(0)!;
  const metrics = new SheetMetrics(sheet);
  const drawn = (isPrinting: boolean): string[] => {
    const found: string[] = [];
    // The recorder never touches the graphics, so an empty object can stand for them below.
    const draw = vi.spyOn(CShape.prototype, 'draw').mockImplementation(function (this: CShape) {
      const { offX, offY, extX, extY } = this.spPr!.xfrm!;
      // Frames are in millimetres; 96 pixels make 25.4 of them.
      const frame = [offX, offY, extX, extY].map((length) => Math.round((length! * 96) / 25.4));
      found.push(`${this.getCNvProps()!.name} ${frame.join(' ')}`);
    });
    new ShownDrawings(sheet, isPrinting).draw({} as CGraphicsBase, metrics, { x: 0, y: 0, w: 900, h: 900 });
    draw.mockRestore();
    return found;
  };
  // The cells span 64 by 160 pixels from 64, 20, with their middle at 96, 100. Before its quarter
  // turn the shape is therefore 160 by 64, beginning at 96 - 80 = 16 and 100 - 32 = 68.
  expect(drawn(false)).toEqual(['turned 16 68 160 64', 'screen 64 20 64 160']);
  expect(drawn(true)).toEqual(['turned 16 68 160 64']);
});
