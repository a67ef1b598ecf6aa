/*
 * Translates a table's look and its floating place between the file and the records. The look is
 * one word of bits, handled by lookOf and its counterpart lookWord. The place is a group of items:
 * readPlace accepts positions and distances both in twips and as floating-point millimetres, while
 * writePlace writes twips only, with floating choosing the items for each axis.
 */
import {
  c_oSer_tblpPrType2 as Float,
  c_oSerPaddingType as Padding,
  c_oSerProp_tblPrType as T,
} from '../../common/base/codes/binary/documentProperties.ts';
import { c_oKweHAnchor, c_oKweVAnchor } from '../../common/base/codes/textFormatting.ts';
import { closeItem, items, properties } from '../../common/base/memory/itemFraming.ts';
import { g_dKoef_mm_to_twips, g_dKoef_twips_to_mm } from '../../common/base/units.ts';
import { CTableLook } from '../../common/formatting/table/CTableLook.ts';
import type { CTable } from '../table/CTable.ts';
import type { ItemInput, ItemOutput } from './ItemList.ts';

// What a table says beside its formatting: which parts its style formats apart, and where it floats.

const lookBits = { FirstRow: 0x20, LastRow: 0x40, FirstCol: 0x80, LastCol: 0x100, noHBand: 0x200, noVBand: 0x400 };

/**
 * The two band bits say that banding is off, so they are turned round here. The word 0x4A0 gives
 * first row, first column and horizontal bands, but no vertical bands. The arguments go column
 * before row.
 */
export const lookOf = (word: number): CTableLook =>
  new CTableLook(
    (word & lookBits.FirstCol) !== 0,
    (word & lookBits.FirstRow) !== 0,
    (word & lookBits.LastCol) !== 0,
    (word & lookBits.LastRow) !== 0,
    (word & lookBits.noHBand) === 0,
    (word & lookBits.noVBand) === 0,
  );

/**
 * The reverse of lookOf. Bits other than the six in lookBits do not survive reading and writing.
 */
export const lookWord = (look: CTableLook): number =>
  (look.FirstRow ? lookBits.FirstRow : 0) |
  (look.LastRow ? lookBits.LastRow : 0) |
  (look.FirstCol ? lookBits.FirstCol : 0) |
  (look.LastCol ? lookBits.LastCol : 0) |
  (look.BandHor ? 0 : lookBits.noHBand) |
  (look.BandVer ? 0 : lookBits.noVBand);

/** The same in millimetres, as older files have them. */
const olderSides = { [Padding.left]: 'L', [Padding.top]: 'T', [Padding.right]: 'R', [Padding.bottom]: 'B' } as const;

/** The distances of a floating table from the text around it. */
const sides = {
  [Padding.leftTwips]: 'L',
  [Padding.topTwips]: 'T',
  [Padding.rightTwips]: 'R',
  [Padding.bottomTwips]: 'B',
} as const;

type TablePlace = Pick<CTable, 'PositionH' | 'PositionV' | 'Distance'>;

/**
 * Returns a complete place whatever the file leaves out: items that are missing keep the anchor
 * Text, no alignment and 0.
 */
export function readPlace({ stream }: ItemInput, length: number): TablePlace {
  const PositionH = { RelativeFrom: c_oKweHAnchor.Text as number, Align: false, Value: 0 };
  const PositionV = { RelativeFrom: c_oKweVAnchor.Text as number, Align: false, Value: 0 };
  const Distance = { L: 0, T: 0, R: 0, B: 0 };
  const mm = (): number => stream.GetLong() * g_dKoef_twips_to_mm;
  // Tells a missing vertical anchor from one that was read. Without it, a TblpY of 10 counts from
  // the margin, while a table with no vertical position stays with the text.
  let isAnchored = false;
  properties.read(stream, length, (item, size) => {
    switch (item) {
      case Float.HorzAnchor:
        PositionH.RelativeFrom = stream.GetUChar();
        break;
      case Float.VertAnchor:
        PositionV.RelativeFrom = stream.GetUChar();
        isAnchored = true;
        break;
      case Float.TblpXTwips:
        // An alignment wins over a coordinate in either order: one read earlier blocks the
        // coordinate here, one read later overwrites it.
        if (!PositionH.Align) PositionH.Value = mm();
        break;
      case Float.TblpX:
        if (!PositionH.Align) PositionH.Value = stream.GetDoubleLE();
        break;
      case Float.TblpY:
        if (!PositionV.Align) PositionV.Value = stream.GetDoubleLE();
        break;
      case Float.TblpXSpec:
        // With Align set, Value holds the code of the alignment instead of millimetres.
        Object.assign(PositionH, { Align: true, Value: stream.GetUChar() });
        break;
      case Float.TblpYTwips:
        if (!PositionV.Align) PositionV.Value = mm();
        break;
      case Float.TblpYSpec:
        Object.assign(PositionV, { Align: true, Value: stream.GetUChar() });
        break;
      case Float.Paddings:
        properties.read(stream, size, (side) => {
          const name = sides[side as keyof typeof sides];
          const older = olderSides[side as keyof typeof olderSides];
          if (name) Distance[name] = mm();
          else if (older) Distance[older] = stream.GetDoubleLE();
        });
        break;
      default:
    }
  });
  // A height without a word about what it counts from counts from the margin.
  if (!isAnchored && (PositionV.Align || PositionV.Value !== 0)) PositionV.RelativeFrom = c_oKweVAnchor.Margin;
  return { PositionH, PositionV, Distance };
}

/**
 * Gives four items, an anchor and a position for each axis. The position is either the alignment
 * byte or a length, matching the double meaning of Value.
 */
const floating = ({
  PositionH: h,
  PositionV: v,
}: TablePlace): readonly [item: number, value: number, isByte: boolean][] => {
  // The file takes whole twips, so 25.4 mm become 1440 and fractions are rounded.
  const long = (value: number): number => Math.round(value * g_dKoef_mm_to_twips);
  return [
    [Float.HorzAnchor, h.RelativeFrom, true],
    h.Align ? [Float.TblpXSpec, h.Value, true] : [Float.TblpXTwips, long(h.Value), false],
    [Float.VertAnchor, v.RelativeFrom, true],
    v.Align ? [Float.TblpYSpec, v.Value, true] : [Float.TblpYTwips, long(v.Value), false],
  ];
};

/**
 * The outer item is framed by items and its content by properties, the framing with which
 * readPlace walks through it. The four distances are written even when they are 0.
 */
export function writePlace({ memory }: ItemOutput, place: TablePlace): void {
  const mark = items.open(memory, T.tblpPr2);
  for (const [item, value, isByte] of floating(place))
    if (isByte) properties.byte(memory, item, value);
    else properties.long(memory, item, value);
  const paddings = properties.open(memory, Float.Paddings);
  for (const [item, side] of Object.entries(sides))
    properties.long(memory, Number(item), Math.round(place.Distance[side] * g_dKoef_mm_to_twips));
  // The paddings lie inside the place, so they are closed first.
  closeItem(memory, paddings);
  closeItem(memory, mark);
}
