/*
 * Carries the properties of a shape's text box between XML and numbered binary records, both ways.
 * Tables pair attributes and child elements with their numbers, and a class around them handles
 * what has a different form on each side. The line height mark is an extension in XML but a number
 * in the records; the depth of flat text comes out of the records as an attribute and ends as an
 * element. So encoding rewrites the element before the tables read it, and decoding repairs it
 * after they have filled it.
 */
import {
  nHOTClip,
  nHOTOverflow,
  nTWTNone,
  nTWTSquare,
  nVertTTeaVert,
  nVertTThorz,
  nVertTTmongolianVert,
  nVertTTvert,
  nVertTTvert270,
  nVertTTwordArtVert,
  nVertTTwordArtVertRtl,
  nVOTClip,
  nVOTEllipsis,
  nVOTOverflow,
  text_fit_Auto,
  text_fit_No,
  text_fit_NormAuto,
  VERTICAL_ANCHOR_TYPE_BOTTOM,
  VERTICAL_ANCHOR_TYPE_CENTER,
  VERTICAL_ANCHOR_TYPE_DISTRIBUTED,
  VERTICAL_ANCHOR_TYPE_JUSTIFIED,
  VERTICAL_ANCHOR_TYPE_TOP,
} from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { group, keptPlaces, List, wrapped } from '../binary/List.ts';
import { Record } from '../binary/Record.ts';
import type { Decoder, Encoder } from '../binary/state.ts';
import { choice, long, onOff } from '../xml/scalars.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';
import { textWarp } from './geometry.ts';
import { emu, percentage } from './units.ts';

export const anchors = choice({
  b: VERTICAL_ANCHOR_TYPE_BOTTOM,
  ctr: VERTICAL_ANCHOR_TYPE_CENTER,
  dist: VERTICAL_ANCHOR_TYPE_DISTRIBUTED,
  just: VERTICAL_ANCHOR_TYPE_JUSTIFIED,
  t: VERTICAL_ANCHOR_TYPE_TOP,
});
export const directions = choice({
  horz: nVertTThorz,
  vert: nVertTTvert,
  vert270: nVertTTvert270,
  eaVert: nVertTTeaVert,
  mongolianVert: nVertTTmongolianVert,
  wordArtVert: nVertTTwordArtVert,
  wordArtVertRtl: nVertTTwordArtVertRtl,
});

const fits = new List(items, [
  group('a:noAutofit', text_fit_No, new Record([])),
  group(
    'a:normAutofit',
    text_fit_NormAuto,
    new Record([
      [0, 'fontScale', percentage],
      [1, 'lnSpcReduction', percentage],
    ]),
  ),
  group('a:spAutoFit', text_fit_Auto, new Record([])),
]);

/**
 * For the horizontal direction only: vertOverflow has codes of its own and a third value,
 * ellipsis.
 */
export const overflows = choice({ overflow: nHOTOverflow, clip: nHOTClip });

/** Says that lines are as high as their font. Programs that don't know that keep it, and have their own lines. */
const linesOfFont = '{6D0C4A52-3B1E-4F0B-9C57-2E8A1D7F4C39}';
/**
 * Encoding knows the extension by its uri alone and doesn't look at the value inside.
 */
export const fontLines = (): XmlElement =>
  xml('a:extLst', {}, xml('a:ext', { uri: linesOfFont }, xml('a:bodyPr', { compatLnSpc: 1 })));

class BodyProperties extends Record {
  /**
   * Changes the element it is given: the extension becomes the attribute fontLines, which has to
   * be there before the table is written. Other extensions stay, and the list goes only when
   * nothing is left in it.
   */
  override encode(out: Encoder, from: XmlElement): void {
    const list = from.peek('a:extLst');
    const own = list?.children.find((one) => one.get('uri') === linesOfFont);
    if (list && own) {
      from.set('fontLines', 1);
      list.children = list.children.filter((one) => one !== own);
      if (!list.children.length) from.children = from.children.filter((one) => one !== list);
    }
    super.encode(out, from);
  }

  override decode(input: Decoder, length: number, into: XmlElement): void {
    super.decode(input, length, into);
    const isSaid = into.get('fontLines') === '1';
    into.remove('fontLines');
    const depth = into.get('flatTx');
    into.remove('flatTx');
    // A depth of 0 still counts as given, but an a:sp3d or a:flatTx that is already there wins.
    if (depth !== undefined && !into.children.some(({ name }) => name === 'a:sp3d' || name === 'a:flatTx')) {
      // The new element goes before the extensions: a:normAutofit, a:extLst gives end = 1, hence
      // a:normAutofit, a:flatTx, a:extLst. Without extensions, -1 means the end.
      const end = into.children.findIndex(({ name }) => name === 'a:extLst');
      into.children.splice(end < 0 ? into.children.length : end, 0, new XmlElement('a:flatTx', { z: depth }));
    }
    // Only the inner a:ext is added, so extensions already in the list are kept.
    if (isSaid) into.obtain('a:extLst').children.push(...fontLines().children);
  }
}

/** The box that the text of a shape stands in. */
export const bodyProperties = new BodyProperties(
  [
    // Only scripts give it: that of a file stays there.
    [0, 'flatTx', emu],
    [1, 'anchor', anchors],
    [2, 'anchorCtr', onOff],
    [3, 'bIns', emu],
    [4, 'compatLnSpc', onOff],
    [5, 'forceAA', onOff],
    [6, 'fromWordArt', onOff],
    [7, 'horzOverflow', overflows],
    [8, 'lIns', emu],
    [9, 'numCol', long],
    [10, 'rIns', emu],
    [11, 'rot', long],
    [12, 'rtlCol', onOff],
    [13, 'spcCol', emu],
    [14, 'spcFirstLastPara', onOff],
    [15, 'tIns', emu],
    [16, 'upright', onOff],
    [17, 'vert', directions],
    [18, 'vertOverflow', choice({ overflow: nVOTOverflow, ellipsis: nVOTEllipsis, clip: nVOTClip })],
    [19, 'wrap', choice({ none: nTWTNone, square: nTWTSquare })],
    [20, 'fontLines', onOff],
  ],
  [textWarp(0), wrapped(1, fits), ...keptPlaces('a:scene3d', 'a:sp3d', 'a:flatTx')],
);
