/*
 * Carries the properties of a drawing that are not painted, such as its name, links, placeholder,
 * media, locks and connector ends, to JSON and back. Tables of rows make up small nodes, and
 * `writeNonVisual` and `readNonVisual` join their results under keys that depend on the kind of
 * object. Inside the program the locks are bits of one number, while the JSON gives them as named
 * booleans under the key of their kind. Writing picks the lock set by the object type; reading is
 * not told the type and goes by the key that it finds.
 */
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
} from '../../../common/base/codes/objectTypes.ts';
import * as placeholders from '../../../common/base/codes/placeholders.ts';
import { CT_Hyperlink } from '../../../common/format/CT_Hyperlink.ts';
import { CNvUniSpPr } from '../../../common/format/shape/CNvUniSpPr.ts';
import { fUpdateLocksValue, LOCKS_MASKS, type LockName } from '../../../common/format/shape/locks.ts';
import { AUDIO_FILE, CNvPr, NvPr, Ph, UniMedia, UniNvPr, VIDEO_FILE } from '../../../common/format/shape/nonVisual.ts';
import {
  type Codec,
  flag,
  isObject,
  type JsonObject,
  node,
  number,
  objectOf,
  orNull,
  type Row,
  rowsOf,
  text,
  words,
} from '../base/node.ts';

// What of a drawing is not seen.

const link = rowsOf<CT_Hyperlink>();
/**
 * Each string is both the JSON key and the name of the property, so renaming a property here would
 * change the format too.
 */
const linkNode = node(
  () => new CT_Hyperlink(),
  [
    ...(['snd', 'id', 'invalidUrl', 'action', 'tgtFrame', 'tooltip'] as const).map((name) => link(name, name, text)),
    ...(['history', 'highlightClick', 'endSnd', 'ownColor'] as const).map((name) => link(name, name, flag)),
  ],
);

const called = rowsOf<CNvPr>();
/** What a drawing is called, without its number. */
export const nameRows: readonly Row<CNvPr>[] = [
  called('name', 'name', text),
  called('hidden', 'isHidden', flag),
  called('descr', 'descr', text),
  called('title', 'title', text),
  called('hlinkClick', 'hlinkClick', linkNode),
  called('hlinkHover', 'hlinkHover', linkNode),
];
/**
 * The number is added only here, so that `nameRows` can be read into existing properties without
 * touching their id.
 */
const calledNode = node(() => new CNvPr(), [called('id', 'id', number), ...nameRows]);

/** A chart's place has a word of its own. */
const placeTypes = words({
  body: placeholders.phType_body,
  sPhType: placeholders.phType_chart,
  clipArt: placeholders.phType_clipArt,
  ctrTitle: placeholders.phType_ctrTitle,
  dgm: placeholders.phType_dgm,
  dt: placeholders.phType_dt,
  ftr: placeholders.phType_ftr,
  hdr: placeholders.phType_hdr,
  media: placeholders.phType_media,
  obj: placeholders.phType_obj,
  pic: placeholders.phType_pic,
  sldImg: placeholders.phType_sldImg,
  sldNum: placeholders.phType_sldNum,
  subTitle: placeholders.phType_subTitle,
  tbl: placeholders.phType_tbl,
  title: placeholders.phType_title,
}) as Codec<number>;
/**
 * Only 1 is written as `vert`, any other number as `horz`. Back, `vert` gives 1 and any other
 * string 0, while a value that is no string counts as not given.
 */
const orientation: Codec<number> = {
  write: (value) => (value === 1 ? 'vert' : 'horz'),
  read: (json) => (typeof json === 'string' ? Number(json === 'vert') : undefined),
};
const place = rowsOf<Ph>();
const placeNode = node(
  () => new Ph(),
  [
    place('hasCustomPrompt', 'hasCustomPrompt', flag),
    place('idx', 'idx', text),
    orNull(place('orient', 'orient', orientation)),
    orNull(place('sz', 'sz', words({ full: 0, half: 1, quarter: 2 }) as Codec<number>)),
    place('type', 'type', placeTypes),
  ],
);

/**
 * Audio and video share the one field `unimedia`, so each has a row that writes only if the stored
 * type is its own. At most one of the two keys gets a value.
 */
const media = (key: 'audio' | 'video', kind: number): Row<NvPr> => ({
  key,
  write: ({ unimedia }) => (unimedia?.type === kind && unimedia.media ? unimedia.media : undefined),
  read(json, into) {
    // If both keys are given, the row that is read first wins, because the second finds the field
    // taken.
    if (typeof json !== 'string' || into.unimedia) return;
    into.setUniMedia(Object.assign(new UniMedia(), { type: kind, media: json }));
  },
});
const ofSlide = rowsOf<NvPr>();
const ofSlideNode = node(
  () => new NvPr(),
  [
    ofSlide('isPhoto', 'isPhoto', flag),
    ofSlide('ph', 'ph', placeNode),
    ofSlide('userDrawn', 'userDrawn', flag),
    media('audio', AUDIO_FILE),
    media('video', VIDEO_FILE),
  ],
);

// Locks

interface LockSet {
  /**
   * Key of the node for this kind of object; `locks` is the key of the object with the booleans
   * inside that node.
   */
  readonly key: string;
  readonly locks: string;
  /**
   * Bits of locks that are not listed here are left out when the named locks are written.
   */
  readonly names: readonly LockName[];
}
/**
 * `txBox` is missing from the names because it stands beside `spLocks` and not in it, so writing
 * and reading handle it separately.
 */
const shapes: LockSet = {
  key: 'cNvSpPr',
  locks: 'spLocks',
  names: [
    ...(['noAdjustHandles', 'noChangeArrowheads', 'noChangeAspect', 'noChangeShapeType', 'noEditPoints'] as const),
    ...(['noGrp', 'noMove', 'noResize', 'noRot', 'noSelect', 'noTextEdit'] as const),
  ],
};
const frames: LockSet = {
  key: 'cNvGraphicFramePr',
  locks: 'graphicFrameLocks',
  names: ['noChangeAspect', 'noDrilldown', 'noGrp', 'noMove', 'noResize', 'noSelect'],
};
const pictures: LockSet = {
  key: 'cNvPicPr',
  locks: 'picLocks',
  names: [
    ...(['noAdjustHandles', 'noChangeArrowheads', 'noChangeAspect', 'noChangeShapeType', 'noCrop'] as const),
    ...(['noEditPoints', 'noGrp', 'noMove', 'noResize', 'noRot', 'noSelect'] as const),
  ],
};
/**
 * Kinds with the same locks point to the same object, which `writeNonVisual` relies on when it
 * compares a set with `shapes`. A connector has no entry, as its locks travel with its ends.
 */
const sets: Readonly<Record<number, LockSet | undefined>> = {
  [historyitem_type_Shape]: shapes,
  [historyitem_type_ImageShape]: pictures,
  [historyitem_type_OleObject]: pictures,
  [historyitem_type_GroupShape]: {
    key: 'cNvGrpSpPr',
    locks: 'grpSpLocks',
    names: ['noChangeAspect', 'noGrp', 'noMove', 'noResize', 'noRot', 'noSelect', 'noUngrp'],
  },
  [historyitem_type_GraphicFrame]: frames,
  [historyitem_type_ChartSpace]: frames,
  [historyitem_type_SlicerView]: frames,
  [historyitem_type_SmartArt]: frames,
};
/**
 * Shared sets are dropped by identity: the eight entries come down to four.
 */
const allSets = [...new Set(Object.values(sets))] as readonly LockSet[];

/**
 * The bit of the mask tells that a lock is given, the next higher bit holds its value. With a mask
 * of 4, the word 12 gives `true`, 4 gives `false`, and 0 or 8 leaves the name out.
 */
function writeLocks(word: number, names: readonly LockName[]): JsonObject {
  const given = names.filter((name) => word & LOCKS_MASKS[name]);
  return Object.fromEntries(given.map((name) => [name, (word & (LOCKS_MASKS[name] << 1)) !== 0]));
}
/**
 * Starts from `word`, so that one call can add to the result of another. A name without a boolean
 * changes nothing, which keeps "not given" apart from `false`.
 */
const readLocks = (json: unknown, names: readonly LockName[], word = 0): number =>
  names.reduce((sum, name) => {
    const value = objectOf(json)[name];
    return typeof value === 'boolean' ? fUpdateLocksValue(sum, LOCKS_MASKS[name], value) : sum;
  }, word);

/** Other programs name the joined shape by its number, by which its own node tells it. */
const joined: Codec<string> = {
  write: (id) => id,
  // The number 7 becomes "7", so both forms of an id can be looked up in the same way later.
  read: (json) => (typeof json === 'string' || Number.isFinite(json) ? String(json) : undefined),
};
const ends = rowsOf<CNvUniSpPr>();
/**
 * Here the locks go out as the bare number, not as named booleans.
 */
const endsNode = node(
  () => new CNvUniSpPr(),
  [
    ends('locks', 'locks', number),
    ends('stCnxIdx', 'stCnxIdx', number),
    ends('stCnxId', 'stCnxId', joined),
    ends('endCnxIdx', 'endCnxIdx', number),
    ends('endCnxId', 'endCnxId', joined),
  ],
);

export function writeNonVisual(own: UniNvPr, locks: number, objectType: number): JsonObject {
  const set = sets[objectType];
  // In texts, a connector is a shape that knows what it joins.
  const connector = own.nvUniSpPr?.createDuplicate() ?? (objectType === historyitem_type_Cnx ? new CNvUniSpPr() : null);
  // The locks go into the duplicate or the new object, not into the connector data that `own`
  // holds.
  if (connector) connector.locks = locks;
  // A text box that can't be grouped gives `cNvSpPr: { spLocks: { noGrp: true }, txBox: true }`. A
  // missing `cNvPr` or `nvPr` keeps its key with an empty value, whereas the lock and connector
  // keys are absent when they don't apply.
  return {
    cNvPr: own.cNvPr && calledNode.write(own.cNvPr, null),
    nvPr: own.nvPr && ofSlideNode.write(own.nvPr, null),
    ...(set && {
      [set.key]: {
        [set.locks]: writeLocks(locks, set.names),
        ...(set === shapes && writeLocks(locks, ['txBox'])),
      },
    }),
    ...(connector && { cNvCxnSpPr: endsNode.write(connector, null) }),
  };
}

/**
 * Null comes back only for something that is no object. Parts that can't be read are skipped, so
 * they stay as the constructor left them.
 */
export function readNonVisual(json: unknown): UniNvPr | null {
  if (!isObject(json)) return null;
  const own = new UniNvPr();
  const [called, ofSlide] = [calledNode.read(json['cNvPr'], null), ofSlideNode.read(json['nvPr'], null)];
  if (called) own.setCNvPr(called);
  if (ofSlide) own.setNvPr(ofSlide);
  // The first set whose key holds an object decides; further lock keys in the same JSON are
  // ignored.
  const set = allSets.find(({ key }) => isObject(json[key]));
  let word = 0;
  if (set) {
    const given = objectOf(json[set.key]);
    // The inner call reads the named locks, and its result is the start for `txBox`, which stands
    // one level higher. It is looked for in each kind of set, though only shapes write it.
    word = readLocks(given, ['txBox'], readLocks(given[set.locks], set.names));
  }
  if (isObject(json['cNvCxnSpPr'])) {
    const connector = endsNode.read(json['cNvCxnSpPr'], null) ?? null;
    own.setUniSpPr(connector);
    // The connector's number counts only if the named locks gave 0; the two are not merged.
    word ||= connector?.locks ?? 0;
  }
  if (word !== 0) own.locks = word;
  return own;
}
