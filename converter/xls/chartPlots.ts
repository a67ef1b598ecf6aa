/*
 * Reads the records that tell how a group of series is drawn, and gives its kind with the settings
 * that go with it. plotRecords picks the reader by the number of the record. Each read moves the
 * cursor on, so the order of the reads is the layout of the record, and even values of little use
 * have to be read in turn.
 */
import type { Cursor } from './Cursor.ts';
import type { Group } from './chartModel.ts';
import { Part } from './chartRecords.ts';

type Plot = Pick<Group, 'kind'> & Partial<Group>;

const stacked = (flags: number): Partial<Group> => ({ isStacked: (flags & 1) !== 0, isWhole: (flags & 2) !== 0 });

/**
 * The record stores a space between bars, the opposite of an overlap: -100 becomes 100. The
 * stacking bits lie one higher than in other records, hence the shift; flags of 3 mean lying and
 * stacked.
 */
function readBars(body: Cursor): Plot {
  const [space, gap, flags] = [body.signedShort(), body.short(), body.short()];
  return { kind: 'bar', gap, overlap: -space, isLying: (flags & 1) !== 0, ...stacked(flags >> 1) };
}

function readPie(body: Cursor): Plot {
  const [start, hole] = [body.short(), body.short()];
  return { kind: hole ? 'doughnut' : 'pie', start, hole };
}

/** A pie of which some pieces stand in a smaller plot beside it. */
function readPieOfPie(body: Cursor): Plot {
  const [isBars, isFree] = [body.byte() === 2, body.byte() > 0];
  const [way, count, least] = [body.short(), body.short(), body.short()];
  const [size, gap] = [body.short(), body.short()];
  const amount = body.left >= 8 ? body.double() : 0;
  // The way of splitting chooses which number counts: 0 the count, 1 the amount, 2 the least
  // share. Another way gives 0.
  const place = [count, amount, least][way] ?? 0;
  return { kind: 'ofPie', split: { isBars, kind: isFree ? undefined : way, place, size, gap } };
}

function readScatter(body: Cursor): Plot {
  const [scale, way] = body.left >= 6 ? [body.short(), body.short()] : [100, 1];
  const flags = body.left >= 2 ? body.short() : 0;
  const bubbles = { scale, isByWidth: way === 2, hasNegative: (flags & 2) !== 0 };
  return { kind: flags & 1 ? 'bubble' : 'scatter', bubbles };
}

/** The ways in which a group of series is drawn, by the record that names each. */
export const plotRecords: Readonly<Record<number, (body: Cursor) => Plot>> = {
  [Part.bars]: readBars,
  [Part.lines]: (body) => ({ kind: 'line', ...stacked(body.short()) }),
  [Part.areas]: (body) => ({ kind: 'area', ...stacked(body.short()) }),
  [Part.pie]: readPie,
  [Part.pieOfPie]: readPieOfPie,
  [Part.scatter]: readScatter,
  [Part.radar]: () => ({ kind: 'radar', isFilled: false }),
  [Part.filledRadar]: () => ({ kind: 'radar', isFilled: true }),
  [Part.surface]: (body) => ({ kind: 'surface', isFilled: (body.short() & 1) !== 0 }),
};
