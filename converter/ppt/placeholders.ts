import type { Drawing, DrawnShape } from '../escher/index.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { Rec } from './codes.ts';

export interface Placeholder {
  /** The number that the file gives to the kind. */
  kind: number;
  position: number;
  size: number;
}

const types = (
  '- title body ctrTitle subTitle sldImg body dt sldNum ftr hdr sldImg body title body ctrTitle subTitle title body ' +
  'obj chart tbl clipArt dgm media obj pic'
).split(' ');
const sizes = ['full', 'half', 'quarter'];
const vertical = new Set([17, 18, 25]);
const indexes: Readonly<Record<string, number | undefined>> = { dt: 10, ftr: 11, sldNum: 12 };

export const typeOf = (kind: number): string => types[kind] ?? 'obj';

export const isTitle = (kind: number): boolean =>
  typeOf(kind).toLowerCase().endsWith('title') && typeOf(kind) !== 'subTitle';

/** Dates, numbers and footers: a page shows them where its settings say so. */
export const isFooter = (kind: number): boolean => indexes[typeOf(kind)] !== undefined;

export function placeholderOf(shape: DrawnShape): Placeholder | undefined {
  const reader = shape.data?.child(Rec.placeholder)?.reader();
  if (!reader) return undefined;
  const position = reader.i32();
  const kind = reader.u8();
  return kind > 0 && kind < types.length ? { kind, position, size: reader.u8() } : undefined;
}

/** What a page shows of the edges of its master: the kinds that it has itself say what they do. */
export function edgesFrom(master: Drawing, own: Drawing, shown: ReadonlySet<string>): DrawnShape[] {
  const kindOf = (shape: DrawnShape): string => typeOf(placeholderOf(shape)?.kind ?? 0);
  const present = new Set(own.shapes.map(kindOf));
  return master.shapes.filter((shape) => shown.has(kindOf(shape)) && !present.has(kindOf(shape)));
}

export function placeholderElement({ kind, position, size }: Placeholder): XmlElement {
  const type = typeOf(kind);
  const index = indexes[type] ?? Math.max(position, 1);
  return xml('p:ph', {
    type: type === 'obj' ? undefined : type,
    orient: vertical.has(kind) ? 'vert' : undefined,
    sz: size > 0 ? sizes[size] : undefined,
    idx: isTitle(kind) || type === 'hdr' || type === 'sldImg' ? undefined : index,
  });
}
