/*
 * Turns the main animation sequence of an OpenDocument slide into the timing tree of
 * PresentationML. The tables translate names and numbers, and the class walks down from click
 * steps through groups and effects to single changes of shapes. Elements are built from the inside
 * out, and a level whose content comes to nothing is left out instead of being written empty. The
 * walk shares a counter for node ids and a set of shapes built by paragraphs, so the list of
 * builds can be made only when the walk is over.
 */
import { named } from '#pravik/common/base/named.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { hexColor } from '../base/measures.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import type { ShapePlace } from '../drawing/ShapeWriter.ts';

/**
 * A class that is not listed here is written as 'entr' with the preset number 0.
 */
const classes: Readonly<Record<string, string>> = named({
  ...{ entrance: 'entr', exit: 'exit', emphasis: 'emph', 'motion-path': 'path', 'media-call': 'mediacall' },
});
/**
 * A start that is not listed here depends on the place of the effect: the first of its group waits
 * for the click, the others come with it.
 */
const starts: Readonly<Record<string, string>> = named({
  ...{ 'on-click': 'clickEffect', 'with-previous': 'withEffect', 'after-previous': 'afterEffect' },
});
/** Numbers from one on for some names in their order. */
const inOrder = (names: string): Readonly<Record<string, number>> =>
  named(Object.fromEntries(names.split(/\s+/).map((name, index) => [name, index + 1])));
/** The numbers of usual effects; any other one comes as it is, without a name. */
const presets: Readonly<Record<string, Readonly<Record<string, number>>>> = named({
  entrance: inOrder(
    `appear fly-in venetian-blinds box checkerboard circle fly-in-slow diamond dissolve-in fade-in flash-once peek-in plus
    random-bars spiral-in split stretchy diagonal-squares swivel wedge wheel wipe zoom random boomerang bounce
    colored-lettering movie-credits ease-in float-in turn-and-grow`.trim(),
  ),
  exit: inOrder(
    `disappear fly-out venetian-blinds box checkerboard circle crawl-out diamond dissolve fade-out flash-once peek-out plus
    random-bars spiral-out split collapse diagonal-squares swivel wedge wheel wipe zoom random boomerang bounce
    colored-lettering movie-credits ease-out float-out turn-and-grow`.trim(),
  ),
  emphasis: inOrder(
    'fill-color font font-color font-size font-style grow-and-shrink line-color spin transparency bold-flash',
  ),
});
/** Sides and corners are sums of their numbers; what opens or closes has others. */
const sides: Readonly<Record<string, number>> = named({ top: 1, right: 2, bottom: 4, left: 8 });
/**
 * The compound names are sums too: horizontal-in is 10 + 16 = 26 and vertical-out is 5 + 32 = 37.
 * They need entries of their own because splitting at the hyphen looks only among the sides, where
 * these words count as 0.
 */
const subtypes: Readonly<Record<string, number>> = named({
  ...{ horizontal: 10, vertical: 5, across: 10, downward: 5, in: 16, out: 32 },
  ...{ 'horizontal-in': 26, 'horizontal-out': 42, 'vertical-in': 21, 'vertical-out': 37 },
});
/**
 * Tries the table first, then a plain number, then the sum of sides: 'top-left' gives 1 + 8 = 9
 * and '3' stays 3. Words that are no sides add nothing, so 'from-top' is 1 and an empty text is 0.
 */
const subtypeOf = (written: string): number =>
  subtypes[written] ?? (Number(written) || written.split('-').reduce((sum, word) => sum + (sides[word] ?? 0), 0));
/**
 * Keyed by the type of a SMIL transition. The subtype is an empty text when the source has none,
 * so each entry that looks at it must have an answer for unknown ones.
 */
const filters: Readonly<Record<string, (subtype: string) => string>> = named({
  fade: () => 'fade',
  dissolve: () => 'dissolve',
  barWipe: (subtype) => `wipe(${subtype === 'topToBottom' ? 'up' : 'left'})`,
  blindsWipe: (subtype) => `blinds(${/vertical/i.test(subtype) ? 'vertical' : 'horizontal'})`,
  checkerBoardWipe: (subtype) => `checkerboard(${subtype === 'down' ? 'down' : 'across'})`,
  irisWipe: (subtype) => (subtype === 'diamond' ? 'diamond' : 'box'),
  ellipseWipe: () => 'circle',
  fourBoxWipe: () => 'plus',
  barnDoorWipe: (subtype) => `barn(in${subtype === 'horizontal' ? 'Horizontal' : 'Vertical'})`,
  randomBarWipe: (subtype) => `randombar(${/horizontal/i.test(subtype) ? 'horizontal' : 'vertical'})`,
  pinWheelWipe: () => 'wheel(4)',
  fanWipe: () => 'wedge',
});

/** Places and sizes, which effects can work out from each other. */
const measures: Readonly<Record<string, string>> = named({ x: 'ppt_x', y: 'ppt_y', width: 'ppt_w', height: 'ppt_h' });
/** All that an effect changes, at once or little by little. */
const changes: Readonly<Record<string, string>> = named({
  ...measures,
  ...{ visibility: 'style.visibility', opacity: 'style.opacity', rotate: 'r', skewX: 'xshear' },
  ...{ color: 'style.color', 'fill-color': 'fillcolor', 'stroke-color': 'stroke.color', 'line-color': 'stroke.color' },
  ...{ fill: 'fill.type', stroke: 'stroke.on', 'font-size': 'style.fontSize', 'font-weight': 'style.fontWeight' },
  ...{ 'font-style': 'style.fontStyle', 'text-underline': 'style.textDecorationUnderline' },
});

/**
 * A whole circle in the angle unit of DrawingML, a 60,000th of a degree: 360 × 60,000.
 */
const fullTurn = 21_600_000;

/** How often an effect comes, and how it begins and ends. */
function courseOf(node: OdfElement): Record<string, string | number | undefined> {
  // Counts are written in thousandths, so 2.5 becomes 2500, while 'indefinite' passes as a word.
  // Zero and unreadable counts become undefined.
  const count = node.get('smil:repeatCount');
  // Shares of the duration go from fractions to 100,000ths: 0.5 becomes 50,000. Zero, missing and
  // unreadable values all end as undefined.
  const part = (name: string): number | undefined => Math.round((Number(node.get(name)) || 0) * 100_000) || undefined;
  return {
    repeatCount: count === 'indefinite' ? count : Math.round((Number(count) || 0) * 1000) || undefined,
    accel: part('smil:accelerate'),
    decel: part('smil:decelerate'),
    autoRev: node.get('smil:autoReverse') === 'true' ? 1 : undefined,
  };
}

/** No effect takes more than some weeks. */
const longest = 2 ** 31 - 1;
/**
 * Reads a time in seconds or milliseconds and gives whole milliseconds: '0.5s' is 500 and '250ms'
 * is 250. Words such as 'indefinite' and missing times give undefined, so that callers can choose
 * their own default. Negative times become 0.
 */
const seconds = (time: string | undefined): number | undefined => {
  const value = Number.parseFloat(time ?? '');
  if (Number.isNaN(value)) return undefined;
  return Math.min(Math.max(Math.round(value * (time!.endsWith('ms') ? 1 : 1000)), 0), longest);
};

/**
 * Values as the source has them, with undefined for an absent attribute. Each kind of change
 * converts them to its own units.
 */
interface Ends {
  readonly from: string | undefined;
  readonly to: string | undefined;
  readonly by: string | undefined;
}

/** The effects of a slide, which come by clicks or by themselves. */
class Animations {
  /**
   * The last id given out. The next node gets one more, so ids don't repeat within a slide.
   */
  private ids = 0;
  /** Shapes of which paragraphs come one by one. */
  readonly built = new Set<number>();

  constructor(private readonly places: ReadonlyMap<string, ShapePlace>) {}

  /**
   * Makes a time node that starts after the given delay. The inner nodes exist before this call,
   * so they have lower ids than the node around them: ids are unique but don't follow the order in
   * the document.
   */
  private node(
    attributes: Record<string, string | number | undefined>,
    delay: string,
    inner: XmlElement[],
  ): XmlElement {
    const id = ++this.ids;
    // The list of children may not be empty in the standard, so a leaf goes without it.
    const children = inner.length > 0 ? xml('p:childTnLst', {}, inner) : undefined;
    return xml('p:cTn', { id, ...attributes }, xml('p:stCondLst', {}, xml('p:cond', { delay })), children);
  }

  /**
   * Finds what an effect acts on, a whole shape or one of its paragraphs. Effects on things that
   * were not written as shapes have no place in the map and are dropped through undefined.
   */
  private target(id: string | undefined): XmlElement | undefined {
    const place = this.places.get(id ?? '');
    if (!place) return undefined;
    const { shape, paragraph } = place;
    // This note is what later puts the shape into the list of builds.
    if (paragraph !== undefined) this.built.add(shape);
    const range =
      paragraph === undefined ? undefined : xml('p:txEl', {}, xml('p:pRg', { st: paragraph, end: paragraph }));
    return xml('p:tgtEl', {}, xml('p:spTgt', { spid: shape }, range));
  }

  /** One change of a shape; nothing for a kind that slides don't have there. */
  private behaviour(node: OdfElement, of: string | undefined): XmlElement | undefined {
    const target = this.target(of);
    if (!target) return undefined;
    const attribute = node.get('smil:attributeName');
    const dur = seconds(node.get('smil:dur'));
    const delay = String(seconds(node.get('smil:begin')) ?? 0);
    // A set lasts only 1 ms when no duration is written, so it must hold its value beyond its end.
    const hold = node.name === 'anim:set' || node.get('smil:fill') === 'hold' ? 'hold' : undefined;
    // A function rather than a value, because making the element takes an id and the names of the
    // attributes differ from case to case.
    const common = (names: string[]): XmlElement =>
      xml(
        'p:cBhvr',
        {},
        this.node({ dur: dur ?? 1, ...courseOf(node), fill: hold }, delay, []),
        target,
        names.length > 0
          ? xml(
              'p:attrNameLst',
              {},
              names.map((name) => xml('p:attrName', {}, name)),
            )
          : undefined,
      );
    // Stays undefined for an attribute that has no counterpart. Motion, filters and transforms
    // don't look at it, the other cases give up without it.
    const changed = changes[attribute ?? ''];
    const [from, to, by] = ['from', 'to', 'by'].map((name) => node.get(`smil:${name}`));
    switch (node.name) {
      case 'anim:set': {
        if (!changed || to === undefined) return undefined;
        // A value that hexColor can't read as a color, such as a word for visibility, is written
        // as a string.
        const color = hexColor(to);
        const value = color ? xml('p:clrVal', {}, xml('a:srgbClr', { val: color })) : xml('p:strVal', { val: to });
        return xml('p:set', {}, common([changed]), xml('p:to', {}, value));
      }
      case 'anim:transitionFilter': {
        // 'barWipe' with 'topToBottom' gives 'wipe(up)'. A type without an entry becomes a plain
        // fade, so the shape still comes or goes.
        const filter = filters[node.get('smil:type') ?? '']?.(node.get('smil:subtype') ?? '') ?? 'fade';
        const transition = node.get('smil:mode') === 'out' ? 'out' : 'in';
        return xml('p:animEffect', { transition, filter }, common([]));
      }
      case 'anim:animateMotion': {
        // The path goes over as written. Both coordinates are named as changed because a motion
        // moves the two together.
        const path = node.get('svg:path');
        const look = { origin: 'layout', path, pathEditMode: 'relative' };
        return path ? xml('p:animMotion', look, common(['ppt_x', 'ppt_y'])) : undefined;
      }
      case 'anim:animateTransform':
        return this.transform(node.get('svg:type'), { from, to, by }, common);
      case 'anim:animateColor': {
        // Ends that are no readable colors fall out one by one; a single one that is left is
        // enough for the change.
        const ends = Object.entries({ from, to }).flatMap(([name, written]) => {
          const color = hexColor(written);
          return color ? xml(`p:${name}`, {}, xml('a:srgbClr', { val: color })) : [];
        });
        if (!changed || ends.length === 0) return undefined;
        return xml('p:animClr', { clrSpc: 'rgb', dir: 'cw' }, common([changed]), ends);
      }
      case 'anim:animate':
        // The common part is made before it is known whether course finds any values. If it finds
        // none, an id stays unused, which leaves a gap but no duplicate.
        return changed ? this.course(node, common([changed]), { from, to, by }) : undefined;
    }
    return undefined;
  }

  /** A shape that turns or changes its size. */
  private transform(
    type: string | undefined,
    { from, to, by }: Ends,
    common: (names: string[]) => XmlElement,
  ): XmlElement | undefined {
    if (type === 'rotate') {
      // 90 degrees become 90 / 360 × 21,600,000 = 5,400,000. An absent value stays undefined, but
      // an unreadable one counts as 0.
      const turn = (written: string | undefined): number | undefined =>
        written === undefined ? undefined : Math.round(((Number.parseFloat(written) || 0) / 360) * fullTurn);
      return xml('p:animRot', { by: turn(by), from: turn(from), to: turn(to) }, common(['r']));
    }
    if (type !== 'scale') return undefined;
    // What is added to the size there is a size by itself here.
    const size = (name: string, written: string | undefined, added: number): XmlElement[] => {
      if (written === undefined) return [];
      // A lone number serves both directions, since y falls back to the finished x. With 1 added,
      // '0.5' gives 150,000 twice, and '0.5,0' gives 150,000 and 100,000.
      const [x = 1, y = x] = written.split(',').map((part) => (Number.parseFloat(part) || 0) + added);
      return [xml(name, { x: Math.round(x * 100_000), y: Math.round(y * 100_000) })];
    };
    // Only the change by an amount needs the 1 added; the start and the end are full sizes
    // already. The standard wants the three in this order.
    const ends = [...size('p:by', by, 1), ...size('p:from', from, 0), ...size('p:to', to, 0)];
    return ends.length > 0 ? xml('p:animScale', {}, common([]), ends) : undefined;
  }

  /** A number that changes little by little. */
  private course(node: OdfElement, common: XmlElement, ends: Ends): XmlElement | undefined {
    // 'x+width/2' becomes '#ppt_x+#ppt_w/2'. The word boundaries keep the x in a name such as
    // 'max' from being replaced.
    const inTerms = (written: string | undefined): string | undefined =>
      written?.replace(/\b(x|y|width|height)\b/g, (name) => `#${measures[name]}`);
    const values = node.get('smil:values')?.split(';') ?? [];
    const look = { calcmode: 'lin', valueType: 'num' };
    // A list needs at least two values to be a course, which also keeps the division by their
    // number less one from being a division by zero. Otherwise the ends are used, and a start
    // alone is not enough.
    if (values.length < 2) {
      const [from, to, by] = [inTerms(ends.from), inTerms(ends.to), inTerms(ends.by)];
      return (to ?? by) === undefined ? undefined : xml('p:anim', { by, from, to, ...look }, common);
    }
    const times = node.get('smil:keyTimes')?.split(';') ?? [];
    const stops = values.map((written, index) => {
      // Without key times the values are spread evenly: three of them stand at 0, 50,000 and
      // 100,000.
      const at = Number(times[index] ?? index / (values.length - 1)) || 0;
      const value = xml('p:val', {}, xml('p:strVal', { val: inTerms(written) }));
      return xml('p:tav', { tm: Math.round(at * 100_000) }, value);
    });
    return xml('p:anim', look, common, xml('p:tavLst', {}, stops));
  }

  private effect(node: OdfElement, isFirst: boolean): XmlElement | undefined {
    // Letters and words that come one by one come together here.
    const iterated = node.child('anim:iterate');
    const target = iterated?.get('smil:targetElement');
    // A target on the change itself wins over that of the iteration. The iterate element runs
    // through behaviour as well and yields nothing, as its name matches no case there.
    const written = [...node.children, ...(iterated?.children ?? [])].flatMap(
      (child) => this.behaviour(child, child.get('smil:targetElement') ?? target) ?? [],
    );
    if (written.length === 0) return undefined;
    const kind = node.get('presentation:preset-class') ?? 'entrance';
    // 'ooo-entrance-fly-in' becomes 'fly-in', which has the number 2 among the entrances. A name
    // without a number falls back to 1 for entrances and exits and to 0 for the rest.
    const preset = (node.get('presentation:preset-id') ?? '').replace(/^ooo-[a-z]+-/, '');
    const own = this.node(
      {
        presetID: presets[kind]?.[preset] ?? (kind === 'exit' || kind === 'entrance' ? 1 : 0),
        presetClass: classes[kind] ?? 'entr',
        presetSubtype: subtypeOf(node.get('presentation:preset-sub-type') ?? ''),
        ...courseOf(node),
        fill: 'hold',
        grpId: 0,
        nodeType: starts[node.get('presentation:node-type') ?? ''] ?? (isFirst ? 'clickEffect' : 'withEffect'),
      },
      String(seconds(node.get('smil:begin')) ?? 0),
      written,
    );
    return xml('p:par', {}, own);
  }

  /**
   * Nests three levels: the outer node waits for a click, each group inside starts after its own
   * delay, and the effects stand in the groups. A step without effects gives an empty list, so
   * that no click is spent on nothing.
   */
  private step(node: OdfElement): XmlElement[] {
    const groups = node.all('anim:par').flatMap((group) => {
      const effects = group.all('anim:par').flatMap((effect, index) => this.effect(effect, index === 0) ?? []);
      const delay = String(seconds(group.get('smil:begin')) ?? 0);
      return effects.length > 0 ? xml('p:par', {}, this.node({ fill: 'hold' }, delay, effects)) : [];
    });
    if (groups.length === 0) return [];
    return [xml('p:par', {}, this.node({ fill: 'hold' }, 'indefinite', groups))];
  }

  write(steps: readonly OdfElement[]): XmlElement | undefined {
    // The ids 1 and 2 belong to the root and the main sequence below, so the first node of the
    // walk gets 3.
    this.ids = 2;
    const written = steps.flatMap((step) => this.step(step));
    if (written.length === 0) return undefined;
    const turn = (name: string, event: string): XmlElement =>
      xml(name, {}, xml('p:cond', { evt: event, delay: 0 }, xml('p:tgtEl', {}, xml('p:sldTgt'))));
    const main = xml('p:cTn', { id: 2, dur: 'indefinite', nodeType: 'mainSeq' }, xml('p:childTnLst', {}, written));
    const sequence = xml(
      'p:seq',
      { concurrent: 1, nextAc: 'seek' },
      main,
      turn('p:prevCondLst', 'onPrev'),
      turn('p:nextCondLst', 'onNext'),
    );
    const root = xml(
      'p:cTn',
      { id: 1, dur: 'indefinite', restart: 'never', nodeType: 'tmRoot' },
      xml('p:childTnLst', {}, sequence),
    );
    // Reads what target has gathered, so it has to stay after the walk over the steps.
    const builds = Array.from(this.built, (spid) => xml('p:bldP', { spid, grpId: 0, build: 'p' }));
    return xml(
      'p:timing',
      {},
      xml('p:tnLst', {}, xml('p:par', {}, root)),
      builds.length > 0 ? xml('p:bldLst', {}, builds) : undefined,
    );
  }
}

/** @param places the shapes and paragraphs of the slide by the names that effects have for them */
export function timingOf(page: OdfElement, places: ReadonlyMap<string, ShapePlace>): XmlElement | undefined {
  // Only the first main sequence counts. Sequences of another type are passed over, and a page
  // without a main one gets no timing at all.
  const sequence = [...page.all('anim:par')]
    .flatMap((root) => root.all('anim:seq'))
    .find((one) => one.get('presentation:node-type') === 'main-sequence');
  return sequence && new Animations(places).write(sequence.all('anim:par'));
}
