import { type OfficeRecord, rgb, wideText } from '../escher/index.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { schemeColor } from './TextWriter.ts';

// What moves on a slide is a tree of times in both formats: here its records become the elements of the open standard.

const Time = {
  condition: 0xf125,
  node: 0xf127,
  conditionAtom: 0xf128,
  modifier: 0xf129,
  behavior: 0xf12a,
  animate: 0xf12b,
  color: 0xf12c,
  effect: 0xf12d,
  motion: 0xf12e,
  rotation: 0xf12f,
  scale: 0xf130,
  set: 0xf131,
  command: 0xf132,
  behaviorAtom: 0xf133,
  target: 0xf13c,
  properties: 0xf13d,
  names: 0xf13e,
  values: 0xf13f,
  iterate: 0xf140,
  sequence: 0xf141,
  variant: 0xf142,
  moment: 0xf143,
  tree: 0xf144,
  subTree: 0xf145,
  shape: 0x2afb,
  page: 0x2b01,
  builds: 0x2b02,
  build: 0x2b03,
  paragraphBuild: 0x2b08,
  paragraphs: 0x2b09,
} as const;

/** What an effect says of itself, by the numbers of its properties. */
const Said = {
  preset: 9,
  direction: 10,
  kind: 11,
  afterEffect: 13,
  slides: 15,
  filter: 16,
  hidesWhenStopped: 18,
  group: 19,
  role: 20,
  volume: 22,
  isMuted: 23,
  fillsScreen: 26,
} as const;
/** Of nodes and of what they play. */
const mediaNode = 4;
const soundReference = 2;
const playsFilm = 4;
const roles = [
  ...[undefined, 'clickEffect', 'withEffect', 'afterEffect', 'mainSeq', 'interactiveSeq', 'clickPar', 'withGroup'],
  ...['afterGroup', 'tmRoot'],
];
const kinds = [undefined, 'entr', 'exit', 'emph', 'path', 'verb', 'mediacall'];
const events = [
  ...[undefined, 'onBegin', 'onEnd', 'begin', 'end', 'onClick', 'onDblClick', 'onMouseOver', 'onMouseOut', 'onNext'],
  ...['onPrev', 'onStopAudio'],
];
const restarts = [undefined, 'always', 'whenNotActive', 'never'];
const fills = [undefined, 'remove', 'freeze', 'hold', 'transition'];
const additives = ['base', 'sum', 'repl', 'mult', 'none'];
const endless = 0xffff_ffff;
const deepest = 40;

const time = (value: number): string | number => (value === endless ? 'indefinite' : value);
const share = (value: number): number => Math.round(value * 100_000);

function float({ data }: OfficeRecord, at: number): number {
  return at + 4 <= data.length ? new DataView(data.buffer, data.byteOffset).getFloat32(at, true) : 0;
}
const u32 = ({ data }: OfficeRecord, at: number): number =>
  at + 4 <= data.length ? new DataView(data.buffer, data.byteOffset).getUint32(at, true) : 0;

/** A truth, a number or a text behind a byte that tells which of them it is. */
function variantOf(record: OfficeRecord | undefined): string | number | undefined {
  const kind = record?.data[0];
  if (!record || kind === undefined) return undefined;
  if (kind === 0) return record.data[1] ?? 0;
  if (kind === 1) return u32(record, 1) | 0;
  return kind === 2 ? Number(float(record, 1).toPrecision(7)) : wideText(record.data.subarray(1));
}

/** What the page knows of its shapes. */
export interface MovedShapes {
  /** The number that a shape has on the page; nothing for one that is not there. */
  numberOf(shape: number): number | undefined;
  textOf(shape: number): string | undefined;
  /** How the page refers to a sound of the presentation. */
  soundOf(id: number): Readonly<Record<string, string>> | undefined;
}

class TreeReader {
  private lastId = 0;

  constructor(private readonly shapes: MovedShapes) {}

  /** A node with what belongs to it; nothing for what moves a shape that is not there. */
  node(tree: OfficeRecord, depth: number): XmlElement | undefined {
    const atom = tree.child(Time.node);
    if (!atom || depth > deepest) return undefined;
    const id = ++this.lastId;
    const sequence = tree.child(Time.sequence);
    const own = this.common(tree, atom, id, depth);
    const behavior = this.behavior(tree, own);
    if (behavior) return behavior.element;
    if (u32(atom, 8) === mediaNode) return this.media(tree, own);
    if (u32(atom, 8) > 1) return undefined;
    if (!sequence) return xml('p:par', {}, own);
    return xml(
      'p:seq',
      { concurrent: u32(sequence, 0) ? 1 : undefined, nextAc: u32(sequence, 4) ? 'seek' : undefined },
      own,
      this.conditions(tree, 4, 'p:prevCondLst'),
      this.conditions(tree, 3, 'p:nextCondLst'),
    );
  }

  private common(tree: OfficeRecord, atom: OfficeRecord, id: number, depth: number): XmlElement {
    const properties = tree.child(Time.properties);
    const said = (property: number): string | number | undefined =>
      variantOf(properties?.child(Time.variant, property));
    const flags = u32(atom, 28);
    const changes: Record<string, string | number | undefined> = {};
    for (const modifier of tree.all(Time.modifier)) {
      const value = float(modifier, 4);
      const count = value > 1e6 ? 'indefinite' : Math.round(value * 1000);
      const named = [
        { repeatCount: count },
        { repeatDur: Math.round(value) },
        { spd: share(value) },
        { accel: share(value) },
        { decel: share(value) },
        { autoRev: value ? 1 : undefined },
      ][u32(modifier, 0)];
      Object.assign(changes, named);
    }
    const children = (type: number): XmlElement[] =>
      tree.all(type).flatMap((child) => this.node(child, depth + 1) ?? []);
    const begin = this.conditions(tree, 1, 'p:stCondLst');
    const end = this.conditions(tree, 2, 'p:endCondLst');
    const sync = tree.child(Time.condition, 5);
    const [inner, further] = [children(Time.tree), children(Time.subTree)];
    return xml(
      'p:cTn',
      {
        id,
        presetID: said(Said.preset),
        presetClass: kinds[Number(said(Said.kind) ?? 0)],
        presetSubtype: said(Said.direction),
        dur: flags & 16 ? time(u32(atom, 24)) : undefined,
        restart: flags & 2 ? restarts[u32(atom, 4)] : undefined,
        fill: flags & 1 ? fills[u32(atom, 12)] : undefined,
        ...changes,
        tmFilter: said(Said.filter),
        afterEffect: said(Said.afterEffect) ? 1 : undefined,
        grpId: said(Said.group) ?? (said(Said.preset) === undefined ? undefined : 0),
        nodeType: roles[Number(said(Said.role) ?? 0)],
      },
      begin,
      end,
      sync && this.condition(sync, 'p:endSync'),
      this.iteration(tree.child(Time.iterate)),
      inner.length > 0 ? xml('p:childTnLst', {}, inner) : undefined,
      further.length > 0 ? xml('p:subTnLst', {}, further) : undefined,
    );
  }

  /** A film or a sound that is played. */
  private media(tree: OfficeRecord, own: XmlElement): XmlElement | undefined {
    const about = tree.child(Time.target);
    const target = about && this.target(about);
    const atom = about?.child(Time.shape);
    if (!target || !atom) return undefined;
    const properties = tree.child(Time.properties);
    const said = (property: number): number | undefined => {
      const value = variantOf(properties?.child(Time.variant, property));
      return value === undefined ? undefined : Number(value);
    };
    const volume = said(Said.volume);
    const node = xml(
      'p:cMediaNode',
      {
        vol: volume === undefined ? undefined : share(volume),
        mute: said(Said.isMuted) ? 1 : undefined,
        numSld: said(Said.slides),
        showWhenStopped: said(Said.hidesWhenStopped) ? 0 : undefined,
      },
      own,
      target,
    );
    const isFilm = u32(atom, 0) === playsFilm;
    return isFilm
      ? xml('p:video', { fullScrn: said(Said.fillsScreen) ? 1 : undefined }, node)
      : xml('p:audio', {}, node);
  }

  private iteration(record: OfficeRecord | undefined): XmlElement | undefined {
    const type = record && [undefined, 'wd', 'lt'][u32(record, 4)];
    if (!type) return undefined;
    const step = u32(record, 0);
    const isShare = u32(record, 12) === 1;
    const content = isShare ? xml('p:tmPct', { val: step * 1000 }) : xml('p:tmAbs', { val: step });
    return xml('p:iterate', { type }, content);
  }

  private conditions(tree: OfficeRecord, instance: number, name: string): XmlElement | undefined {
    const found = tree
      .all(Time.condition)
      .flatMap((one) => (one.instance === instance ? (this.condition(one, 'p:cond') ?? []) : []));
    return found.length > 0 ? xml(name, {}, found) : undefined;
  }

  private condition(record: OfficeRecord, name: string): XmlElement | undefined {
    const atom = record.child(Time.conditionAtom);
    if (!atom) return undefined;
    const object = u32(atom, 0);
    const target = record.child(Time.target);
    const of =
      object === 1
        ? target && this.target(target)
        : object === 2
          ? xml('p:tn', { val: u32(atom, 8) })
          : object === 3
            ? xml('p:rtn', { val: ['first', 'last', 'all'][u32(atom, 8) - 1] ?? 'all' })
            : undefined;
    return object === 1 && !of ? undefined : xml(name, { evt: events[u32(atom, 4)], delay: time(u32(atom, 12)) }, of);
  }

  private target(record: OfficeRecord): XmlElement | undefined {
    if (record.child(Time.page)) return xml('p:tgtEl', {}, xml('p:sldTgt'));
    const atom = record.child(Time.shape);
    if (!atom) return undefined;
    const kind = u32(atom, 0);
    if (u32(atom, 4) === soundReference) {
      const sound = this.shapes.soundOf(u32(atom, 8));
      return sound && xml('p:tgtEl', {}, xml('p:sndTgt', sound));
    }
    const spid = this.shapes.numberOf(u32(atom, 8));
    if (spid === undefined) return undefined;
    return xml('p:tgtEl', {}, xml('p:spTgt', { spid }, this.partOfShape(atom, kind)));
  }

  /** Letters of a shape's text as the paragraphs that they make up. */
  private partOfShape(atom: OfficeRecord, kind: number): XmlElement | undefined {
    if (kind === 6) return xml('p:bg');
    if (kind !== 2) return undefined;
    const text = this.shapes.textOf(u32(atom, 8)) ?? '';
    const marksBefore = (end: number): number => text.slice(0, end).split('\r').length - 1;
    const [from, to] = [u32(atom, 12), u32(atom, 16)];
    const st = marksBefore(from);
    return xml('p:txEl', {}, xml('p:pRg', { st, end: Math.max(marksBefore(Math.max(to - 1, from)), st) }));
  }

  /** What changes in a shape; the element is missing where the shape is. */
  private behavior(tree: OfficeRecord, own: XmlElement): { element: XmlElement | undefined } | undefined {
    const record = tree.children.find(({ type }) => type >= Time.animate && type <= Time.command);
    if (!record) return undefined;
    const about = record.child(Time.behavior);
    const target = about?.child(Time.target);
    const to = target && this.target(target);
    if (!about || !to) return { element: undefined };
    const atom = about.child(Time.behaviorAtom);
    const flags = atom ? u32(atom, 0) : 0;
    const names = about
      .child(Time.names)
      ?.all(Time.variant)
      .map((one) => xml('p:attrName', {}, String(variantOf(one))));
    const common = xml(
      'p:cBhvr',
      { additive: atom && flags & 1 ? additives[u32(atom, 4)] : undefined },
      own,
      to,
      names?.length ? xml('p:attrNameLst', {}, names) : undefined,
    );
    return { element: change(record, common) };
  }
}

const text = (name: string, value: string | number | undefined): XmlElement | undefined =>
  value === undefined || value === '' ? undefined : xml(name, {}, xml('p:strVal', { val: value }));

function momentsOf(record: OfficeRecord | undefined): XmlElement | undefined {
  const moments: XmlElement[] = [];
  for (const child of record?.children ?? []) {
    const last = moments.at(-1);
    if (child.type === Time.moment) moments.push(xml('p:tav', { tm: u32(child, 0) * 100 }));
    else if (last && child.type === Time.variant) {
      const value = variantOf(child);
      if (child.instance === 1) {
        if (value) last.set('fmla', value);
      } else if (value !== undefined) {
        const isNumber = typeof value === 'number';
        last.add(xml('p:val', {}, xml(isNumber ? 'p:fltVal' : 'p:strVal', { val: value })));
      }
    }
  }
  return moments.length > 0 ? xml('p:tavLst', {}, moments) : undefined;
}

function colorAt(atom: OfficeRecord, at: number): XmlElement {
  const [model, ...parts] = [0, 4, 8, 12].map((offset) => u32(atom, at + offset));
  const [first = 0, second = 0, third = 0] = parts;
  if (model === 2) return schemeColor(first);
  if (model === 0) return rgb(first, second, third);
  const inShares = (part: number): number => Math.round((part / 255) * 100_000);
  return xml('a:hslClr', {
    hue: Math.round((first / 255) * 21_600_000),
    sat: inShares(second),
    lum: inShares(third),
  });
}

/** The behaviour itself: what becomes of the shape in the time that it has. */
function change(record: OfficeRecord, common: XmlElement): XmlElement | undefined {
  const atom = record.children.find(({ type }) => type > Time.behaviorAtom && type < Time.target);
  if (!atom) return undefined;
  const said = (instance: number): string | number | undefined => variantOf(record.child(Time.variant, instance));
  const flags = u32(atom, 0);
  const point = (name: string, bit: number, at: number, factor: number): XmlElement | undefined =>
    flags & bit
      ? xml(name, { x: Math.round(float(atom, at) * factor), y: Math.round(float(atom, at + 4) * factor) })
      : undefined;
  switch (record.type) {
    case Time.set:
      return xml('p:set', {}, common, text('p:to', said(1)));
    case Time.animate: {
      const look = {
        by: said(1),
        from: said(2),
        to: said(3),
        calcmode: ['discrete', 'lin', 'fmla'][u32(atom, 0)],
        valueType: ['str', 'num', 'clr'][u32(atom, 8)],
      };
      return xml('p:anim', look, common, momentsOf(record.child(Time.values)));
    }
    case Time.effect: {
      const transition = flags & 1 ? (u32(atom, 4) ? 'out' : 'in') : undefined;
      return xml('p:animEffect', { transition, filter: said(1) }, common);
    }
    case Time.motion: {
      const look = { origin: 'layout', path: said(1), pathEditMode: 'relative' };
      return xml(
        'p:animMotion',
        look,
        common,
        point('p:by', 1, 4, 1000),
        point('p:from', 2, 12, 1000),
        point('p:to', 4, 20, 1000),
      );
    }
    case Time.rotation: {
      const angle = (bit: number, at: number): number | undefined =>
        flags & bit ? Math.round(float(atom, at) * 60_000) : undefined;
      return xml('p:animRot', { by: angle(1, 4), from: angle(2, 8), to: angle(4, 12) }, common);
    }
    case Time.scale:
      return xml(
        'p:animScale',
        { zoomContents: flags & 8 && atom.data[28] ? 1 : undefined },
        common,
        point('p:by', 1, 4, 1000),
        point('p:from', 2, 12, 1000),
        point('p:to', 4, 20, 1000),
      );
    case Time.color: {
      const colors = [
        ['p:from', 2, 20],
        ['p:to', 4, 36],
      ] as const;
      return xml(
        'p:animClr',
        { clrSpc: 'rgb' },
        common,
        colors.map(([name, bit, at]) => (flags & bit ? xml(name, {}, colorAt(atom, at)) : undefined)),
      );
    }
    default:
      return xml('p:cmd', { type: ['evt', 'call', 'verb'][u32(atom, 4)], cmd: said(1) }, common);
  }
}

function buildsOf(record: OfficeRecord | undefined, shapes: MovedShapes): XmlElement | undefined {
  const builds = (record?.all(Time.paragraphBuild) ?? []).flatMap((one) => {
    const [about, paragraphs] = [one.child(Time.build), one.child(Time.paragraphs)];
    const spid = about && shapes.numberOf(u32(about, 8));
    if (!about || !paragraphs || spid === undefined) return [];
    const build = ['allAtOnce', 'p', 'cust'][u32(paragraphs, 0)];
    return xml('p:bldP', { spid, grpId: u32(about, 4), build, animBg: paragraphs.data[8] ? 1 : undefined });
  });
  return builds.length > 0 ? xml('p:bldLst', {}, builds) : undefined;
}

/** What moves on a slide, by the records that later versions have added to it. */
export function readAnimations(records: readonly OfficeRecord[], shapes: MovedShapes): XmlElement | undefined {
  const tree = records.find(({ type }) => type === Time.tree);
  const root = tree && new TreeReader(shapes).node(tree, 0);
  if (!root) return undefined;
  const builds = buildsOf(
    records.find(({ type }) => type === Time.builds),
    shapes,
  );
  return xml('p:timing', {}, xml('p:tnLst', {}, root), builds);
}
