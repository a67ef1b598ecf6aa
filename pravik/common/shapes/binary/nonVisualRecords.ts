import {
  ConnectorAttribute,
  graphicFrameLocks,
  groupLocks,
  pictureLocks,
  shapeLocks,
} from '../../base/codes/binary/presentationBinary.ts';
import {
  historyitem_type_ChartSpace,
  historyitem_type_Cnx,
  historyitem_type_GraphicFrame,
  historyitem_type_GroupShape,
  historyitem_type_ImageShape,
  historyitem_type_OleObject,
  historyitem_type_Shape,
  historyitem_type_SlicerView,
  historyitem_type_SmartArt,
} from '../../base/codes/objectTypes.ts';
import { g_oTableId } from '../../base/globals.ts';
import { FileStream } from '../../base/memory/FT_Stream2.ts';
import { type Keeping, keepItem, keptOf } from '../../base/records/keptItems.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import { CT_Hyperlink } from '../../format/CT_Hyperlink.ts';
import { CNvUniSpPr } from '../../format/shape/CNvUniSpPr.ts';
import { fUpdateLocksValue, LOCKS_MASKS, type LockName } from '../../format/shape/locks.ts';
import { CNvPr, NvPr, Ph, UniMedia, UniNvPr } from '../../format/shape/nonVisual.ts';
import {
  type AttributeField,
  byte,
  child,
  converted,
  DrawingRecord,
  flag,
  keepChild,
  keepsWithin,
  mark,
  type RecordForm,
  text,
  uint32,
} from './DrawingRecord.ts';

// Hyperlinks. The model keeps slide jumps and files in the target alone, a record has them as a target and an action.

const showJumps: readonly string[] = ['firstslide', 'lastslide', 'nextslide', 'previousslide'].map(
  (jump) => `ppaction://hlinkshowjump?jump=${jump}`,
);
const fileAction = 'ppaction://hlinkfile';
const fileMark = '?file=';
const slideAction = 'ppaction://hlinksldjump';
const slideTarget = 'ppaction://hlinksldjumpslide';

/** What a record holds for a target of the model. */
export function storedTarget(target: string): { id: string; action?: string } {
  if (showJumps.includes(target)) return { id: '', action: target };
  const file = target.indexOf(fileMark);
  if (target.startsWith(fileAction) && file >= 0)
    return { id: target.slice(file + fileMark.length), action: target.slice(0, file) };
  const slide = Number.parseInt(target.slice(slideTarget.length), 10);
  if (target.startsWith(slideTarget) && !Number.isNaN(slide))
    return { id: `slide${slide + 1}.xml`, action: slideAction };
  return { id: target };
}

/** The target of the model; nothing for an action that nobody here can do. */
export function modelTarget(id: string | undefined, action: string | undefined): string | undefined {
  if (!action) return id;
  if (showJumps.includes(action)) return action;
  if (action === fileAction) return `${action}${fileMark}${id ?? ''}`;
  if (action !== slideAction || !id?.startsWith('slide')) return undefined;
  const number = /^slide(\d+)\.xml$/.exec(id)?.[1] ?? '1';
  return `${slideTarget}${Number(number) - 1}`;
}

/** Where a link leads. One with an action that nobody here can do keeps its address, and leads nowhere. */
export const followedTarget = ({ id, action }: CT_Hyperlink): string | undefined =>
  !action || id === action || id?.startsWith(slideTarget) || id?.startsWith(fileAction) ? id : undefined;

const linkRecord = new DrawingRecord<CT_Hyperlink>(
  () => new CT_Hyperlink(),
  [
    text(0, 'id'),
    text(1, 'invalidUrl'),
    text(2, 'action'),
    text(3, 'tgtFrame'),
    text(4, 'tooltip'),
    flag(5, 'history'),
    flag(6, 'highlightClick'),
    flag(7, 'endSnd'),
    flag(8, 'ownColor'),
  ],
);
function withTarget(link: CT_Hyperlink): CT_Hyperlink {
  link.id = modelTarget(link.id, link.action) ?? link.id;
  return link;
}

/** The link of a record that was kept. */
export function keptLink(bytes: Uint8Array): CT_Hyperlink {
  const link = linkRecord.create();
  const stream = new FileStream(bytes);
  linkRecord.readAttributes(stream, bytes.length, link);
  while (stream.cur < bytes.length) keepChild(stream, link, stream.GetUChar());
  return withTarget(link);
}

export const hyperlink: RecordForm<CT_Hyperlink> = converted(linkRecord, withTarget, (link) => {
  if (link.id === undefined) return link;
  const stored = link.createDuplicate();
  const { id, action } = storedTarget(link.id);
  stored.id = id;
  stored.action = action ?? link.action;
  return stored;
});

// What a drawing is called, and what it is to a slide

export const cNvPr = new DrawingRecord<CNvPr>(
  () => new CNvPr(),
  [
    uint32(0, 'id', 0),
    text(1, 'name', ''),
    flag(2, 'isHidden'),
    text(3, 'title'),
    text(4, 'descr'),
    {
      index: 5,
      read(stream, into) {
        into.form = stream.GetBool();
      },
      write: (writer, { form }) => writer._WriteBool2(5, form),
    },
  ],
  [child(0, 'hlinkClick', hyperlink), child(1, 'hlinkHover', hyperlink)],
);

export const ph = new DrawingRecord<Ph>(
  () => new Ph(),
  [flag(0, 'hasCustomPrompt'), text(1, 'idx'), byte(2, 'orient'), byte(3, 'sz'), byte(4, 'type')],
);

/** What a film or a sound plays stands with the picture that shows it. */
export const nvPr = new DrawingRecord<NvPr>(
  () => new NvPr(),
  [flag(0, 'isPhoto'), flag(1, 'userDrawn')],
  [
    child(0, 'ph', ph),
    {
      ...child<NvPr, UniMedia>(
        1,
        'unimedia',
        mark(() => new UniMedia()),
      ),
      write() {},
    },
  ],
);

// Locks, and the shapes that a connector joins

/** What a record of locks says of a drawing. */
interface Locked extends Keeping {
  locks: number;
  joints: CNvUniSpPr;
}

const lockAttributes = (names: readonly string[]): AttributeField<Locked>[] =>
  names.flatMap((name, index) => {
    const mask = LOCKS_MASKS[name as LockName];
    if (!mask) return [];
    return {
      index,
      read(stream, into) {
        into.locks = fUpdateLocksValue(into.locks, mask, stream.GetBool());
      },
      write(writer, { locks }) {
        if (locks & mask) writer._WriteBool1(index, (locks & (mask << 1)) !== 0);
      },
    };
  });

/** Files know drawings by their numbers, the model by its ids. What has no number, such as a part of a diagram, isn't joined there. */
function jointAttributes(end: 'stCnx' | 'endCnx', idIndex: number, siteIndex: number): AttributeField<Locked>[] {
  const numberOf = ({ joints }: Locked): number | null | undefined => {
    const id = joints[`${end}Id`];
    const drawing = id ? g_oTableId.Get_ById<{ getFormatId?(): number | null }>(id) : null;
    return drawing?.getFormatId?.() ?? joints[`${end}IdFormat`];
  };
  return [
    {
      index: idIndex,
      read(stream, { joints }) {
        joints[`${end}IdFormat`] = stream.GetULong();
      },
      write: (writer, locked) => writer._WriteInt2(idIndex, numberOf(locked)),
    },
    {
      index: siteIndex,
      read(stream, { joints }) {
        joints[`${end}Idx`] = stream.GetLong();
      },
      write(writer, locked) {
        if (isRealNumber(numberOf(locked))) writer._WriteInt2(siteIndex, locked.joints[`${end}Idx`]);
      },
    },
  ];
}

/** What the record of the locks keeps stays with the record around it, under this number. */
const lockRecordType = 1;
const lockRecord = (...attributes: readonly AttributeField<Locked>[]): DrawingRecord<Locked> =>
  new DrawingRecord<Locked>(() => ({ locks: 0, joints: new CNvUniSpPr() }), attributes, [], lockRecordType);

const shape = lockRecord(...lockAttributes(shapeLocks));
const picture = lockRecord(...lockAttributes(pictureLocks));
const group = lockRecord(...lockAttributes(groupLocks));
const frame = lockRecord(...lockAttributes(graphicFrameLocks));
const connector = lockRecord(
  ...lockAttributes(shapeLocks),
  ...jointAttributes('stCnx', ConnectorAttribute.StartId, ConnectorAttribute.StartSite),
  ...jointAttributes('endCnx', ConnectorAttribute.EndId, ConnectorAttribute.EndSite),
);
/** The record of the locks of each kind of drawing. */
const lockRecords: Readonly<Record<number, DrawingRecord<Locked>>> = {
  [historyitem_type_Shape]: shape,
  [historyitem_type_ImageShape]: picture,
  [historyitem_type_GroupShape]: group,
  [historyitem_type_GraphicFrame]: frame,
  [historyitem_type_OleObject]: frame,
  [historyitem_type_ChartSpace]: frame,
  [historyitem_type_SlicerView]: frame,
  [historyitem_type_SmartArt]: frame,
  [historyitem_type_Cnx]: connector,
};

/** What is not seen of a drawing. Its kind, an object type, tells what the record of the locks holds. */
export const uniNvPr = (objectType: number): DrawingRecord<UniNvPr> =>
  new DrawingRecord<UniNvPr>(() => new UniNvPr(), null, [
    child(0, 'cNvPr', cNvPr),
    {
      types: [lockRecordType],
      read(reader, into) {
        const record = lockRecords[objectType];
        if (!record) {
          reader.stream.SkipRecord();
          return;
        }
        const { locks, joints, kept } = record.read(reader);
        into.locks = locks;
        for (const { item, bytes } of kept ?? []) keepItem(into, item, bytes);
        if (objectType !== historyitem_type_Cnx) return;
        joints.locks = locks;
        into.setUniSpPr(joints);
      },
      write(writer, from) {
        const { locks, nvUniSpPr } = from;
        const record = lockRecords[objectType];
        const isConnector = objectType === historyitem_type_Cnx;
        if (!record || (isConnector && !nvUniSpPr) || !(locks || nvUniSpPr || keepsWithin(from, lockRecordType)))
          return;
        const locked: Locked = { locks: locks ?? 0, joints: nvUniSpPr ?? new CNvUniSpPr(), kept: keptOf(from) };
        writer.WriteRecord1(lockRecordType, locked, (value) => record.write(writer, value));
      },
    },
    child(2, 'nvPr', nvPr),
  ]);
