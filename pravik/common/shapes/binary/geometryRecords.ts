/*
 * Reads and writes the outline of a shape, as a preset with adjustments or as a custom record of
 * guides, handles, connection sites, paths and a text rectangle. Reading hands the pieces one
 * after another to the Add methods of a Geometry, and writing takes them back from its lists, so a
 * field holds both directions side by side. The preset name decides which of the two forms is
 * written. After reading, readGeometry may still give custom paths the size of the shape's frame.
 */
import { GeometryType, PathAttribute, PathCommandType } from '../../base/codes/binary/presentationBinary.ts';
import { emuPerMM } from '../../base/units.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart, readAttributes } from '../../format/base/ppty.ts';
import type { CXfrm } from '../../format/shape/CXfrm.ts';
import { arcTo, bezier3, bezier4, close, lineTo, moveTo } from '../geometry/commands.ts';
import { type ConnectionSite, FORMULA_TYPE_VALUE, type PolarHandle, type XYHandle } from '../geometry/formulas.ts';
import type { Geometry, GuideInfo, TextRect } from '../geometry/Geometry.ts';
import { Path } from '../geometry/Path.ts';
import { CreateGeometry, CreatePrstTxWarpGeometry } from '../geometry/presets.ts';
import type { BinaryPPTYLoader } from './BinaryPPTYLoader.ts';
import type { CBinaryFileWriter } from './CBinaryFileWriter.ts';
import {
  arrayOf,
  attribute,
  type ChildField,
  converted,
  DrawingRecord,
  flag,
  int32,
  oneOf,
  type RecordForm,
  readChildRecords,
  recordEnd,
  text,
} from './DrawingRecord.ts';

// The outline of a shape: the name of a preset with its adjustments, or everything written out. Coordinates are texts,
// since each may be the name of a guide.

type Text = string | null | undefined;
/**
 * Operands by name; one that the record did not hold is undefined.
 */
type Operands = Record<string, string | undefined>;

/** Names that begin with a digit would read as numbers: here an underline stands before them. */
const operand = attribute<string>({
  // Only a whole text of digit, cd and digit is changed: 3cd4 becomes _3cd4, while 13cd4 stays.
  // Writing takes the underline away from just this form, so other names that begin with one keep
  // it.
  read: (stream) => stream.GetString2().replace(/^\dcd\d$/, '_$&'),
  write: (writer, index, value) => writer._WriteString1(index, value.replace(/^_(?=\dcd\d$)/, '')),
});

/** A record of nothing but operands, by their order. */
const texts = <T extends object>(...names: readonly (keyof T & string)[]): DrawingRecord<T> =>
  new DrawingRecord<T>(() => ({}) as T, names.map((name, index) => operand<Operands>(index, name)) as never);

/** A guide: the kind of its formula, and up to three arguments. The arguments move to the first free places. */
const guide = new DrawingRecord<GuideInfo>(
  () => ({ name: '', formula: FORMULA_TYPE_VALUE, x: undefined, y: undefined, z: undefined }),
  [text(0, 'name'), int32(1, 'formula'), operand(2, 'x'), operand(3, 'y'), operand(4, 'z')],
);
/**
 * Adjustments and the guides of custom outlines share this layout.
 */
const guides = arrayOf(guide, 1);

/** Reads what a geometry takes piece by piece, and writes it from its lists. */
const listed = <Item>(
  type: number,
  form: RecordForm<Item[]>,
  add: (geometry: Geometry, item: Item) => void,
  of: (geometry: Geometry) => Item[] | null,
): ChildField<Geometry> => ({
  types: [type],
  // A list that reads as nothing adds nothing, and the geometry stays as it was made.
  read(reader, into) {
    for (const item of form.read(reader) ?? []) add(into, item);
  },
  write: (writer, from) => writer.WriteRecord2(type, of(from), (items) => form.write(writer, items)),
});

/** An adjustment is a guide with a value; one that says less is left out. */
const adjustments = listed<GuideInfo>(
  0,
  guides,
  (geometry, { name, formula, x }) => {
    if (name && typeof x === 'string') geometry.AddAdj(name, formula, x);
  },
  ({ avLst, gdLst }) => {
    // The names come from avLst but the values from gdLst, cut to whole numbers: 16666.7 is
    // written as 16666, and a name without a value as 0. The formula is written as a plain value,
    // whatever it was before.
    const names = Object.keys(avLst);
    if (!names.length) return null;
    const value = (name: string): string => String(Math.trunc(gdLst[name] ?? 0));
    return names.map((name) => ({ name, formula: FORMULA_TYPE_VALUE, x: value(name), y: null, z: null }));
  },
);

/**
 * The mark isPolar lets both kinds stand in one array and tells which fields a handle has.
 */
type AnyHandle =
  | { readonly isPolar: true; readonly handle: PolarHandle<Text> }
  | { readonly isPolar: false; readonly handle: XYHandle<Text> };
/**
 * The order of the names is the order in the file, where the maximum stands before the minimum. It
 * differs from the order of the arguments of AddHandlePolar, so neither can be copied from the
 * other.
 */
const polarHandle = converted<PolarHandle<Text>, AnyHandle>(
  texts('posX', 'posY', 'gdRefAng', 'gdRefR', 'maxAng', 'maxR', 'minAng', 'minR'),
  (handle) => ({ isPolar: true, handle }),
  ({ handle }) => handle as PolarHandle<Text>,
);
const straightHandle = converted<XYHandle<Text>, AnyHandle>(
  texts('posX', 'posY', 'gdRefX', 'gdRefY', 'maxX', 'maxY', 'minX', 'minY'),
  (handle) => ({ isPolar: false, handle }),
  ({ handle }) => handle as XYHandle<Text>,
);
const polarType = 1;
const straightType = 2;

/**
 * The file has one list for both kinds, the geometry has two. Writing joins them with the straight
 * handles first.
 */
const handles = listed<AnyHandle>(
  2,
  arrayOf(
    oneOf({ [polarType]: polarHandle, [straightType]: straightHandle }, ({ isPolar }) =>
      isPolar ? polarType : straightType,
    ),
    1,
  ),
  (geometry, { isPolar, handle }) => {
    // The position is common to both kinds. It comes first in the record but last in the calls
    // below.
    const { posX, posY } = handle;
    if (isPolar) {
      const { gdRefAng, minAng, maxAng, gdRefR, minR, maxR } = handle;
      geometry.AddHandlePolar(gdRefAng, minAng, maxAng, gdRefR, minR, maxR, posX, posY);
    } else {
      const { gdRefX, minX, maxX, gdRefY, minY, maxY } = handle;
      geometry.AddHandleXY(gdRefX, minX, maxX, gdRefY, minY, maxY, posX, posY);
    }
  },
  ({ ahXYLstInfo, ahPolarLstInfo }) => [
    ...ahXYLstInfo.map((handle) => ({ isPolar: false, handle }) as const),
    ...ahPolarLstInfo.map((handle) => ({ isPolar: true, handle }) as const),
  ],
);

/**
 * The angle is the last operand of the record but the first argument of AddCnx.
 */
const sites = listed<ConnectionSite<Text>>(
  3,
  arrayOf(texts('x', 'y', 'ang'), 1),
  (geometry, { ang, x, y }) => geometry.AddCnx(ang, x, y),
  ({ cnxLstInfo }) => cnxLstInfo,
);

/**
 * Ties a record type to a command of the model: reading looks an entry up by type and calls add,
 * writing looks it up by id.
 */
interface PathCommandForm {
  readonly type: number;
  /** The command in definitions, and its operands there in the order of the record. */
  readonly id: number;
  /**
   * These names are also the properties of a command in ArrPathCommandInfo, from which writing
   * takes the values. Their order is that of the record and of the arguments of add.
   */
  readonly operands: readonly string[];
  add(path: Path, ...values: string[]): void;
}
type Six = [string, string, string, string, string, string];
const pathCommands: readonly PathCommandForm[] = [
  { type: PathCommandType.MoveTo, id: moveTo, operands: ['X', 'Y'], add: (path, x, y) => path.moveTo(x!, y!) },
  { type: PathCommandType.LineTo, id: lineTo, operands: ['X', 'Y'], add: (path, x, y) => path.lnTo(x!, y!) },
  { type: PathCommandType.Close, id: close, operands: [], add: (path) => path.close() },
  {
    type: PathCommandType.CubicBezier,
    id: bezier4,
    operands: ['X0', 'Y0', 'X1', 'Y1', 'X2', 'Y2'],
    add: (path, ...points) => path.cubicBezTo(...(points as Six)),
  },
  {
    type: PathCommandType.ArcTo,
    id: arcTo,
    operands: ['wR', 'hR', 'stAng', 'swAng'],
    add: (path, wR, hR, stAng, swAng) => path.arcTo(wR!, hR!, stAng!, swAng!),
  },
  {
    type: PathCommandType.QuadBezier,
    id: bezier3,
    operands: ['X0', 'Y0', 'X1', 'Y1'],
    add: (path, x0, y0, x1, y1) => path.quadBezTo(x0!, y0!, x1!, y1!),
  },
];
/**
 * The forms are made once and found by the table entry itself, so a path with many commands does
 * not build them again.
 */
const operandRecords = new Map(pathCommands.map((form) => [form, texts<Operands>(...form.operands)]));

/** The commands stand in their order, whatever their kinds. A close is no more than its type. */
const commands: ChildField<Path> = {
  types: pathCommands.map(({ type }) => type),
  // The type is one of those listed in types, so an entry is always found.
  read(reader, into, type) {
    const form = pathCommands.find((known) => known.type === type)!;
    const values = operandRecords.get(form)!.read(reader);
    // A missing operand counts as 0: a line with only X of 100 becomes lnTo('100', '0'). This is
    // why add can rely on having all its values.
    form.add(into, ...form.operands.map((name) => values[name] ?? '0'));
  },
  write(writer, { ArrPathCommandInfo }) {
    for (const info of ArrPathCommandInfo) {
      const form = pathCommands.find(({ id }) => id === info.id);
      // Commands that the table does not know are left out, and the others keep their order.
      if (!form) continue;
      writer.StartRecord(form.type);
      // A close has no operands, so its record is started and ended with nothing in between.
      if (form.operands.length) operandRecords.get(form)!.write(writer, info as Operands);
      writer.EndRecord();
    }
  },
};

/**
 * The flag for extrusion is set before the attributes are read, so it stays true where a file does
 * not mention it.
 */
const path = new DrawingRecord<Path>(
  () => Object.assign(new Path(), { extrusionOk: true }),
  [
    flag(PathAttribute.ExtrusionOk, 'extrusionOk'),
    text(PathAttribute.Fill, 'fill'),
    flag(PathAttribute.Stroke, 'stroke'),
    int32(PathAttribute.W, 'pathW'),
    int32(PathAttribute.H, 'pathH'),
  ],
  [commands],
);

/**
 * The types 0 to 5 inside the fields tell the parts apart: adjustments, guides, handles, sites,
 * paths and the text rectangle.
 */
const custom = new DrawingRecord<Geometry>(() => CreateGeometry(''), null, [
  adjustments,
  listed<GuideInfo>(
    1,
    guides,
    (geometry, { name, formula, x, y, z }) => geometry.AddGuide(name, formula, x, y, z),
    ({ gdLstInfo }) => gdLstInfo,
  ),
  handles,
  sites,
  listed<Path>(
    4,
    arrayOf(path, 1),
    (geometry, item) => geometry.AddPath(item),
    ({ pathLst }) => pathLst,
  ),
  {
    types: [5],
    // textRect is declared further down, which works because it is only used once a record is read
    // or written.
    read(reader, into) {
      const { l, t, r, b } = textRect.read(reader);
      into.AddRect(l, t, r, b);
    },
    write: (writer, { rectS }) => writer.WriteRecord2(5, rectS, (rect) => textRect.write(writer, rect)),
  },
]);
const textRect = texts<TextRect<Text>>('l', 't', 'r', 'b');

/** A preset is made by its name, which stands before its adjustments. */
const preset = (create: (name: string) => Geometry): RecordForm<Geometry> => ({
  read(reader) {
    // The end is needed first, since both the attributes and the child records are read up to it.
    const end = recordEnd(reader.stream);
    let geometry: Geometry | null = null;
    readAttributes(
      {
        // The index is not looked at: an attribute in this record is taken as the name. Without
        // one geometry stays null, and so does the result.
        readAttribute(_index, { stream }) {
          const name = stream.GetString2();
          geometry = create(name);
          geometry.isLine = name === 'line';
        },
      },
      reader,
      end,
    );
    // The answer tells whether the record was taken. Only type 0 is, and only once a name has made
    // a geometry that can receive the adjustments.
    readChildRecords(reader, end, (type) => {
      if (type === 0 && geometry) adjustments.read(reader, geometry, type);
      return type === 0 && geometry !== null;
    });
    return geometry;
  },
  // Writes the content only. The record with its type around it has to come from the caller, as
  // writeDefaultRect does for itself.
  write(writer, geometry) {
    writer.WriteUChar(g_nodeAttributeStart);
    writer._WriteString1(0, geometry.preset ?? '');
    writer.WriteUChar(g_nodeAttributeEnd);
    adjustments.write(writer, geometry);
  },
});

/** How the letters of a text are bent. */
export const textWarp = preset((name) => CreatePrstTxWarpGeometry(name));

const anyGeometry = oneOf<Geometry>(
  { [GeometryType.Preset]: preset((name) => CreateGeometry(name)), [GeometryType.Custom]: custom },
  ({ preset: name }) => (name ? GeometryType.Preset : GeometryType.Custom),
);

/**
 * A text such as 100 is a number, the name of a guide such as w is not, and neither is undefined.
 */
const isNumber = (operand: string | number | undefined): boolean => !Number.isNaN(Number(operand));
/**
 * The id is no coordinate, and angles do not grow with the shape, so a guide in them does not keep
 * a path from getting a size.
 */
const notCoordinates = ['id', 'stAng', 'swAng'];

/** A path of numbers without a size of its own has the shape's, with which it grows. */
function giveSizes({ pathLst }: Geometry, frame: CXfrm | null): void {
  // One side is enough to go on; the other then counts as 0.
  if (!frame?.extX && !frame?.extY) return;
  for (const one of pathLst) {
    // A path with even one size of its own is left as it is.
    if (one.pathW || one.pathH) continue;
    const isLiteral = one.ArrPathCommandInfo.every((info) =>
      Object.keys(info).every((name) => notCoordinates.includes(name) || isNumber(info[name])),
    );
    // A single guide among the coordinates is enough to leave the path without a size.
    if (!isLiteral) continue;
    one.setPathW(Math.round((frame.extX ?? 0) * emuPerMM));
    one.setPathH(Math.round((frame.extY ?? 0) * emuPerMM));
  }
}

/** The outline of a shape with a frame. */
export function readGeometry(reader: BinaryPPTYLoader, frame: CXfrm | null): Geometry | null {
  const geometry = anyGeometry.read(reader);
  // Only custom outlines get sizes here; the paths of a preset stay as they were created by its
  // name.
  if (geometry && !geometry.preset) giveSizes(geometry, frame);
  return geometry;
}
export const writeGeometry = (writer: CBinaryFileWriter, geometry: Geometry): void =>
  anyGeometry.write(writer, geometry);

/** The outline that shapes without one have. */
export function writeDefaultRect(writer: CBinaryFileWriter): void {
  // Writes by hand what a preset named rect without adjustments looks like, so no Geometry has to
  // be made, and anyGeometry reads it like any other preset.
  writer.StartRecord(GeometryType.Preset);
  writer.WriteUChar(g_nodeAttributeStart);
  writer._WriteString1(0, 'rect');
  writer.WriteUChar(g_nodeAttributeEnd);
  writer.EndRecord();
}
