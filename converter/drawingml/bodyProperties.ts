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
import { group, List, wrapped } from '../binary/List.ts';
import { Record } from '../binary/Record.ts';
import { choice, long, onOff } from '../xml/scalars.ts';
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

export const overflows = choice({ overflow: nHOTOverflow, clip: nHOTClip });

/** The box that the text of a shape stands in. */
export const bodyProperties = new Record(
  [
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
  ],
  [textWarp(0), wrapped(1, fits)],
);
