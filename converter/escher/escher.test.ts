import { zlibSync } from 'fflate';
import { expect, test } from 'vitest';
import { elementToText, xml } from '../xml/XmlElement.ts';
import {
  DrawingRecord,
  DrawnShape,
  fillOf,
  geometryOf,
  OfficeRecord,
  Option,
  PictureStore,
  ShapeOptions,
  transformOf,
} from './index.ts';

type Bytes = readonly number[];

const numbers = (size: number, values: Bytes): number[] =>
  values.flatMap((value) => Array.from({ length: size }, (_, index) => (value >> (8 * index)) & 0xff));
const u16 = (...values: Bytes): number[] => numbers(2, values);
const u32 = (...values: Bytes): number[] => numbers(4, values);
const record = (type: number, instance: number, data: Bytes, version = 0): OfficeRecord =>
  new OfficeRecord(type, version, instance, Uint8Array.from(data));
const written = (type: number, instance: number, data: Bytes, version = 0): number[] => [
  ...u16(version | (instance << 4), type),
  ...u32(data.length),
  ...data,
];

/** Options with their numbers; lists stand behind all of them. */
function options(entries: readonly (readonly [id: number, value: number | Bytes])[]): [count: number, data: Bytes] {
  const heads = entries.flatMap(([id, value]) =>
    typeof value === 'number' ? [...u16(id), ...u32(value)] : [...u16(id | 0x8000), ...u32(value.length)],
  );
  return [entries.length, [...heads, ...entries.flatMap(([, value]) => (typeof value === 'number' ? [] : value))]];
}

const host = {
  pictures: new PictureStore(undefined),
  schemeColor: (index: number) => xml('a:schemeClr', { val: `accent${index}` }),
  addPicture: () => undefined,
};

test.each([
  ['with', 100, 50],
  ['without', 0, 0],
])('a free form %s a size is drawn from its vertices and segments', (_, right, bottom) => {
  const vertices = [...u16(5, 5, 0xfff0), ...u16(0, 0, 100, 0, 100, 50, 50, 50, 0, 50)];
  const segments = [...u16(5, 5, 2), ...u16(0x4000, 0x0001, 0x2001, 0x6000, 0x8000)];
  const [count, data] = options([
    [Option.geoRight, right],
    [Option.geoBottom, bottom],
    [Option.vertices, vertices],
    [Option.segments, segments],
  ]);
  const form = written(DrawingRecord.shapeHead, 0, u32(7, 0));
  const shape = new DrawnShape(
    record(DrawingRecord.shape, 0, [...form, ...written(DrawingRecord.options, count, data)], 15),
  );
  expect(elementToText(geometryOf(shape, 100, 50))).toContain(
    '<a:path w="100" h="50"><a:moveTo><a:pt x="0" y="0"/></a:moveTo><a:lnTo><a:pt x="100" y="0"/></a:lnTo>' +
      '<a:cubicBezTo><a:pt x="100" y="50"/><a:pt x="50" y="50"/><a:pt x="0" y="50"/></a:cubicBezTo><a:close/></a:path>',
  );
});

test.each([
  ['neither way', 0, 30],
  ['sideways', 1 << 6, 330],
  ['upside down', 1 << 7, 330],
  ['both ways', 3 << 6, 30],
])('a shape that is turned by 30 degrees and flipped %s lies as it did', (_, flips, degrees) => {
  const [count, data] = options([[Option.rotation, 30 << 16]]);
  const parts = [
    ...written(DrawingRecord.shapeHead, 20, u32(7, flips)),
    ...written(DrawingRecord.options, count, data),
  ];
  const shape = new DrawnShape(record(DrawingRecord.shape, 0, parts, 15));
  expect(elementToText(transformOf(shape, { x: 0, y: 0, cx: 2, cy: 1 }))).toContain(`rot="${degrees * 60_000}"`);
});

test('a group that counts in very fine units keeps how its shapes lie in it', () => {
  const shape = (type: number, rect: Bytes): OfficeRecord =>
    record(DrawingRecord.shape, 0, written(type, 0, u32(...rect)), 15);
  const inner = new DrawnShape(shape(DrawingRecord.childAnchor, [2_000_000, 0, 4_000_000, 1_000_000]));
  const group = new DrawnShape(shape(DrawingRecord.groupSpace, [0, 0, 4_000_000, 2_000_000]), undefined, [inner]);
  expect(group.space).toEqual({ left: 0, top: 0, right: 1_000_000, bottom: 500_000 });
  expect(inner.place).toEqual({ left: 500_000, top: 0, right: 1_000_000, bottom: 250_000 });
});

test.each([
  [0, ['0 0000FF', '100000 FF0000']],
  [100, ['0 FF0000', '100000 0000FF']],
  [50, ['0 FF0000', '50000 0000FF', '50000 0000FF', '100000 FF0000']],
])('a gradient has its second colour at the focus %i', (focus, stops) => {
  const [count, data] = options([
    [Option.fillKind, 7],
    [Option.fillColor, 0x0000ff],
    [Option.fillBackColor, 0xff0000],
    [Option.fillFocus, focus],
  ]);
  const fill = fillOf(new ShapeOptions([record(DrawingRecord.options, count, data)]), host);
  const list = fill?.child('a:gsLst')?.children ?? [];
  expect(list.map((stop) => `${stop.get('pos')} ${stop.children[0]?.get('val')}`)).toEqual(stops);
});

test('a packed metafile behind the text is unpacked, and an absurd size is refused', () => {
  const content = Uint8Array.from([1, 0, 9, 0, 0, 3]);
  const store = (size: number): PictureStore => {
    const head = [...new Array(16).fill(0), ...u32(size, 0, 0, 1000, 500, 914_400, 457_200, 0), 0, 0xfe];
    const picture = written(DrawingRecord.windowsMetafile, 0x216, [...head, ...zlibSync(content)]);
    const entry = written(DrawingRecord.storedPicture, 3, [...new Array(36).fill(0)]);
    const pictures = written(DrawingRecord.pictureStore, 1, entry, 15);
    return new PictureStore(record(DrawingRecord.allDrawings, 0, pictures, 15), Uint8Array.from(picture));
  };
  const bytes = store(content.length).get(1)!;
  // The head of 22 bytes says how many units make an inch.
  expect([new DataView(bytes.buffer).getUint16(14, true), ...bytes.subarray(22)]).toEqual([1000, ...content]);
  expect(store(0x7fff_ffff).get(1)).toBeUndefined();
});

test('a drawing of a program that gives containers no version keeps its shapes', () => {
  const shape = written(DrawingRecord.shape, 0, written(DrawingRecord.shapeHead, 0, u32(7, 0)), 15);
  const drawing = record(DrawingRecord.drawing, 0, written(DrawingRecord.group, 0, shape));
  expect(drawing.child(DrawingRecord.group)?.child(DrawingRecord.shape)?.children).toHaveLength(1);
});
