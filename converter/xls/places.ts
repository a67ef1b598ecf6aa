import { columnName } from '#pravik/common/base/columnNames.ts';
import type { Cursor } from './Cursor.ts';

export interface Place {
  row: number;
  column: number;
}

export const nameOf = ({ row, column }: Place): string => columnName(column) + (row + 1);

/** Cells between two corners. */
export interface Area {
  first: Place;
  last: Place;
}

export function readArea(body: Cursor): Area {
  const [top, bottom, left, right] = [body.short(), body.short(), body.short(), body.short()];
  return { first: { row: top, column: left }, last: { row: bottom, column: right } };
}

export function nameOfArea({ first, last }: Area): string {
  const [start, end] = [nameOf(first), nameOf(last)];
  return start === end ? start : `${start}:${end}`;
}

/** Several areas behind their number. */
export const readAreas = (body: Cursor): Area[] => Array.from({ length: body.short() }, () => readArea(body));

/** The first row and column among several areas, or the place to begin at without any. */
export const cornerOf = (areas: readonly Area[], start: Place): Place =>
  areas.length === 0
    ? start
    : {
        row: Math.min(...areas.map(({ first }) => first.row)),
        column: Math.min(...areas.map(({ first }) => first.column)),
      };

export const nameOfAreas = (areas: readonly Area[]): string => areas.map(nameOfArea).join(' ');

/** A password as protected parts have it: a number that many passwords have. */
export const passwordKey = (number: number): string | undefined =>
  number ? number.toString(16).toUpperCase().padStart(4, '0') : undefined;
