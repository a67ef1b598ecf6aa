import { DrawingRecord, Option } from './codes.ts';
import type { OfficeRecord } from './OfficeRecord.ts';
import { ShapeOptions } from './ShapeOptions.ts';

export interface Rect {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

const maxDepth = 64;

/** Places in units of a document. More than this, in the finer ones of a new file, would be no number there. */
const farthest = 1_000_000;

/** A group counts in units of its own, which can be much finer: only how its shapes lie in its space matters. */
function shrink(places: readonly Rect[]): void {
  const scale = Math.max(...places.flatMap((place) => Object.values(place).map(Math.abs))) / farthest;
  if (scale <= 1) return;
  for (const place of places)
    for (const side of ['left', 'top', 'right', 'bottom'] as const) place[side] = Math.round(place[side] / scale);
}

const optionRecords: ReadonlySet<number> = new Set([
  DrawingRecord.options,
  DrawingRecord.secondOptions,
  DrawingRecord.thirdOptions,
]);

function rectOf(record: OfficeRecord | undefined): Rect | undefined {
  if (!record || record.data.length < 16) return undefined;
  const reader = record.reader();
  return { left: reader.i32(), top: reader.i32(), right: reader.i32(), bottom: reader.i32() };
}

/** A shape, or a group of shapes, as a drawing keeps it. Its place is the affair of the document that holds it. */
export class DrawnShape {
  readonly id: number;
  /** The number of its kind: see `presetOf`. */
  readonly type: number;
  readonly isGroup: boolean;
  readonly isDeleted: boolean;
  readonly isObject: boolean;
  readonly isConnector: boolean;
  readonly isBackground: boolean;
  readonly flipH: boolean;
  readonly flipV: boolean;
  readonly options: ShapeOptions;
  /** The place within a group, in the group's own space. */
  readonly place: Rect | undefined;
  /** The space in which a group places its shapes. */
  readonly space: Rect | undefined;
  readonly anchor: OfficeRecord | undefined;
  readonly data: OfficeRecord | undefined;
  readonly textBox: OfficeRecord | undefined;
  readonly children: readonly DrawnShape[];

  constructor(record: OfficeRecord, defaults?: ShapeOptions, children: readonly DrawnShape[] = []) {
    const head = record.child(DrawingRecord.shapeHead);
    const reader = head?.reader();
    this.type = head?.instance ?? 0;
    this.id = reader?.u32() ?? 0;
    const flags = reader?.u32() ?? 0;
    const has = (bit: number): boolean => ((flags >>> bit) & 1) === 1;
    this.isGroup = has(0);
    this.isDeleted = has(3);
    this.isObject = has(4);
    this.flipH = has(6);
    this.flipV = has(7);
    this.isConnector = has(8);
    this.isBackground = has(10);
    this.options = new ShapeOptions(
      record.children.filter(({ type }) => optionRecords.has(type)),
      defaults,
    );
    this.place = rectOf(record.child(DrawingRecord.childAnchor));
    this.space = rectOf(record.child(DrawingRecord.groupSpace));
    this.anchor = record.child(DrawingRecord.clientAnchor);
    this.data = record.child(DrawingRecord.clientData);
    this.textBox = record.child(DrawingRecord.textBox);
    this.children = children;
    if (this.space) shrink([this.space, ...children.flatMap(({ place }) => place ?? [])]);
  }

  /** Degrees, clockwise. */
  get rotation(): number {
    return this.options.own.fixed(Option.rotation) ?? 0;
  }

  /** Whether the noted place is that of the shape turned by a quarter. */
  get isPlacedAcross(): boolean {
    const turn = ((this.rotation % 180) + 180) % 180;
    return turn >= 45 && turn < 135;
  }
}

function readShape(record: OfficeRecord, defaults: ShapeOptions | undefined, depth: number): DrawnShape | undefined {
  if (record.type === DrawingRecord.shape) return new DrawnShape(record, defaults);
  if (record.type !== DrawingRecord.group || depth > maxDepth) return undefined;
  const [first, ...rest] = record.children;
  if (!first) return undefined;
  const children = rest.flatMap((child) => readShape(child, defaults, depth + 1) ?? []);
  return new DrawnShape(
    first,
    defaults,
    children.filter((child) => !child.isDeleted),
  );
}

export interface Drawing {
  shapes: readonly DrawnShape[];
  background: DrawnShape | undefined;
  /** The shapes that connectors hold on to: the connector's id, then the shape and its site at both ends. */
  connections: ReadonlyMap<number, readonly [from: number, fromSite: number, to: number, toSite: number]>;
}

/** The shapes of a page, from its drawing container. */
export function readDrawing(record: OfficeRecord, defaults?: ShapeOptions): Drawing {
  const top = record.child(DrawingRecord.group);
  const shapes = top ? (readShape(top, defaults, 0)?.children ?? []) : [];
  const others = record.all(DrawingRecord.shape).map((child) => new DrawnShape(child, defaults));
  const connections = new Map<number, readonly [number, number, number, number]>();
  for (const rule of record.child(DrawingRecord.rules)?.all(DrawingRecord.connectorRule) ?? []) {
    const reader = rule.reader().skip(4);
    const [from, to, connector, fromSite, toSite] = [
      reader.u32(),
      reader.u32(),
      reader.u32(),
      reader.u32(),
      reader.u32(),
    ];
    connections.set(connector, [from, fromSite, to, toSite]);
  }
  return {
    shapes,
    background: others.find(({ isBackground }) => isBackground),
    connections,
  };
}

/** The options that all shapes of a document fall back to. */
export function readDefaults(allDrawings: OfficeRecord | undefined): ShapeOptions | undefined {
  const records = allDrawings?.children.filter(({ type }) => optionRecords.has(type)) ?? [];
  return records.length > 0 ? new ShapeOptions(records) : undefined;
}
