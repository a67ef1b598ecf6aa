/*
 * Describes equations as tables of fields that serve both directions, from the `m:` elements to
 * nested binary items and back. Elements hold arguments, and arguments hold runs and elements
 * again, so the tables refer to each other in a circle. Tracked changes need turning round,
 * because in the records a run holds its change, while in the file the change holds the run. An
 * equation with fields, bookmarks or the like also stores a copy of its source, taken before it is
 * reduced to its letters. On reading, that copy either stands in for the equation or gives its
 * marks back to a changed one.
 */
import { c_oSerRevision, c_oSerRunType } from '#pravik/common/base/codes/binary/documentBinary.ts';
import {
  c_oSer_OMathBottomNodesType as B,
  c_oSer_OMathContentType as C,
  c_oKweBrkBin,
  c_oKweBrkBinSub,
  c_oKweFType,
  c_oKweLimLoc,
  c_oKweMathJc,
  c_oKweScript,
  c_oKweShp,
  c_oKweSty,
  c_oKweTopBot,
  c_oSer_OMathBottomNodesValType,
  c_oSer_MathPrType as Setting,
} from '#pravik/common/base/codes/binary/documentEquations.ts';
import { c_oKweXAlign, c_oKweYAlign } from '#pravik/common/base/codes/textFormatting.ts';
import { closeItem, type Framing, items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { type Field, group, List, placeOf, value } from '../../binary/List.ts';
import { within } from '../../binary/Record.ts';
import type { Decoder, Encoder } from '../../binary/state.ts';
import { textRunProperties } from '../../drawingml/text.ts';
import { encodeSource, readSource } from '../../package/source.ts';
import { choice, long, onOff, type Scalar, text, twips } from '../../xml/scalars.ts';
import { XmlElement, xml } from '../../xml/XmlElement.ts';
import { leaveLetters, returnMarks, saysMore } from './equationMarks.ts';
import { revision } from './revisions.ts';
import { textProperties } from './text.ts';

const { Val, ValTwips } = c_oSer_OMathBottomNodesValType;

/** A property: an item that holds one property item. */
function leaf(name: string, item: number, scalar: Scalar, key = 'm:val', valueItem: number = Val): Field {
  // The outer item says which property it is, and the item within holds its value. `m:type` with
  // `lin` becomes an item `B.Type` around a `Val` with the code for `lin`. Reading passes over
  // inner items of another type than `valueItem`, so a wrong `valueItem` would leave the property
  // without its value.
  const inner = value(name, valueItem, scalar, key);
  return {
    items: [item],
    elements: [name],
    encode(out, framing, from) {
      const mark = framing.open(out.memory, item);
      inner.encode(out, properties, from);
      closeItem(out.memory, mark);
    },
    decode(input, _item, length, into) {
      const { children } = into;
      // Counting the children before and after shows whether a value has produced an element.
      const before = children.length;
      properties.read(input.stream, length, (part, size) => {
        if (part === valueItem) inner.decode(input, part, size, into);
      });
      // An item without a value is a property without a word.
      if (children.length === before) into.add(new XmlElement(name));
    },
  };
}

const tracked = revision(group('w:rPr', c_oSerRevision.rPr, textProperties));
/** In drawings, equations are formatted like the text around them. */
const drawnText = within(0, textRunProperties);

const removed = group('w:del', c_oSerRunType.del, tracked);
const whole = group('w:ins', c_oSerRunType.ins, tracked);
/** An element that was added and removed again is removed. */
const added: Field = {
  ...whole,
  encode(out, framing, from) {
    // Only the removal is written here, without the insertion around it. Reading is that of a
    // plain insertion, as the removal has a field of its own in `controlFormat`.
    const since = from.child('w:del');
    if (since) removed.encode(out, framing, since);
    else whole.encode(out, framing, from);
  },
};
/**
 * Formatting of the signs that belong to an element itself, such as the brackets of `m:d`. It is
 * used both within property records and directly in an argument.
 */
const controlFormat = new List(items, [
  group('w:rPr', c_oSerRunType.rPr, textProperties),
  group('a:rPr', c_oSerRunType.arPr, drawnText),
  added,
  removed,
]);
const controlProperties = group('m:ctrlPr', B.CtrlPr, controlFormat);

const scripts = choice({
  roman: c_oKweScript.Roman,
  script: c_oKweScript.Script,
  fraktur: c_oKweScript.Fraktur,
  'double-struck': c_oKweScript.DoubleStruck,
  'sans-serif': c_oKweScript.SansSerif,
  monospace: c_oKweScript.Monospace,
});
const styles = choice({ p: c_oKweSty.Plain, b: c_oKweSty.Bold, i: c_oKweSty.Italic, bi: c_oKweSty.BoldItalic });
const topBottom = choice({ top: c_oKweTopBot.Top, bot: c_oKweTopBot.Bot });
const limits = choice({ undOvr: c_oKweLimLoc.UndOvr, subSup: c_oKweLimLoc.SubSup });
const fractions = choice({
  bar: c_oKweFType.Bar,
  skw: c_oKweFType.Skw,
  lin: c_oKweFType.Lin,
  noBar: c_oKweFType.NoBar,
});
const justifications = choice({
  left: c_oKweMathJc.Left,
  right: c_oKweMathJc.Right,
  center: c_oKweMathJc.Center,
  centerGroup: c_oKweMathJc.CenterGroup,
});
/** How an equation stands that has a line to itself. */
export const equationAlignment = new List(items, [leaf('m:jc', B.MJc, justifications)]);
/**
 * Several words share a code: `bottom` and `bot` are both Bottom, `center` and `inline` both
 * Center. The record can't tell afterwards which of the two was written.
 */
const baseAlignments = choice({
  top: c_oKweYAlign.Top,
  center: c_oKweYAlign.Center,
  bottom: c_oKweYAlign.Bottom,
  bot: c_oKweYAlign.Bottom,
  inline: c_oKweYAlign.Center,
});
const columnAlignments = choice({
  left: c_oKweXAlign.Left,
  center: c_oKweXAlign.Center,
  right: c_oKweXAlign.Right,
  inside: c_oKweXAlign.Inside,
  outside: c_oKweXAlign.Outside,
});
/** A break may be aligned at an operator of the first line: 0 for none. */
const alignedAt: Scalar<number> = { ...long, decode: (at) => (at ? String(at) : undefined), absent: 0 };

const flag = (name: string, item: number): Field => leaf(name, item, onOff);
const number = (name: string, item: number): Field => leaf(name, item, long);
const character = (name: string, item: number): Field => leaf(name, item, text);
/**
 * The number of the operator stands in `m:alnAt`, not in `m:val`. Boxes and runs share this field.
 */
const brk = leaf('m:brk', B.Brk, alignedAt, 'm:alnAt');

/** The properties of an element, with those of its signs at the end. */
const record = (name: string, item: number, ...fields: readonly Field[]): Field =>
  group(name, item, new List(items, [...fields, controlProperties]));

/** The properties of an element whose arguments vary in number: the number stands among them. */
function countedRecord(name: string, item: number, argument: string, countItem: number, ...fields: Field[]): Field {
  // The list has no field for the count. On reading, the number of arguments follows from the
  // arguments themselves.
  const list = new List(items, [...fields, controlProperties]);
  return {
    items: [item],
    // Here `from` is the whole element, not its properties, because the arguments have to be
    // counted. The record is written even where the properties are missing: an `m:d` with three
    // `m:e` and no `m:dPr` still gets a record with the count 3.
    encode(out, framing, from) {
      const mark = framing.open(out.memory, item);
      const count = items.open(out.memory, countItem);
      properties.long(out.memory, Val, from.all(argument).length);
      closeItem(out.memory, count);
      const found = from.child(name);
      if (found) list.encode(out, found);
      closeItem(out.memory, mark);
    },
    // `into` is the whole element as well, so the properties element has to be obtained in it
    // first.
    decode: (input, _item, length, into) => list.decode(input, length, into.obtain(name)),
  };
}

/**
 * The list is given as a function because `argumentItems` is defined further down and itself
 * contains these elements. Using it directly would fail while the module loads.
 */
const argument = (name: string, item: number): Field => group(name, item, () => argumentItems);

const element = (name: string, item: number, ...fields: readonly Field[]): Field =>
  group(name, item, new List(items, fields));

const e = argument('m:e', C.Element);
const sub = argument('m:sub', C.Sub);
const sup = argument('m:sup', C.Sup);
const lim = argument('m:lim', C.Lim);

const column = group(
  'm:mc',
  C.Mc,
  new List(items, [
    group('m:mcPr', C.McPr, new List(items, [number('m:count', B.Count), leaf('m:mcJc', B.McJc, columnAlignments)])),
  ]),
);

/**
 * Each entry names the properties first and then the arguments. A fraction is an item `C.Fraction`
 * with `C.FPr`, `C.Num` and `C.Den` in it, and the last two hold runs or further elements. `m:d`,
 * `m:eqArr` and `m:m` use `countedRecord`, since the number of their arguments or rows varies.
 */
const elements: readonly Field[] = [
  element('m:acc', C.Acc, record('m:accPr', C.AccPr, character('m:chr', B.Chr)), e),
  element('m:bar', C.Bar, record('m:barPr', C.BarPr, leaf('m:pos', B.Pos, topBottom)), e),
  element(
    'm:borderBox',
    C.BorderBox,
    record(
      'm:borderBoxPr',
      C.BorderBoxPr,
      flag('m:hideTop', B.HideTop),
      flag('m:hideBot', B.HideBot),
      flag('m:hideLeft', B.HideLeft),
      flag('m:hideRight', B.HideRight),
      flag('m:strikeH', B.StrikeH),
      flag('m:strikeV', B.StrikeV),
      flag('m:strikeBLTR', B.StrikeBLTR),
      flag('m:strikeTLBR', B.StrikeTLBR),
    ),
    e,
  ),
  element(
    'm:box',
    C.Box,
    record(
      'm:boxPr',
      C.BoxPr,
      flag('m:opEmu', B.OpEmu),
      flag('m:noBreak', B.NoBreak),
      flag('m:diff', B.Diff),
      brk,
      flag('m:aln', B.Aln),
    ),
    e,
  ),
  element(
    'm:d',
    C.Delimiter,
    placeOf('m:dPr'),
    countedRecord(
      'm:dPr',
      C.DelimiterPr,
      'm:e',
      B.Column,
      character('m:begChr', B.BegChr),
      character('m:sepChr', B.SepChr),
      character('m:endChr', B.EndChr),
      flag('m:grow', B.Grow),
      leaf('m:shp', B.Shp, choice({ centered: c_oKweShp.Centered, match: c_oKweShp.Match })),
    ),
    e,
  ),
  element(
    'm:eqArr',
    C.EqArr,
    placeOf('m:eqArrPr'),
    countedRecord(
      'm:eqArrPr',
      C.EqArrPr,
      'm:e',
      B.Row,
      leaf('m:baseJc', B.BaseJc, baseAlignments),
      flag('m:maxDist', B.MaxDist),
      flag('m:objDist', B.ObjDist),
      number('m:rSpRule', B.RSpRule),
      number('m:rSp', B.RSp),
    ),
    e,
  ),
  element(
    'm:f',
    C.Fraction,
    record('m:fPr', C.FPr, leaf('m:type', B.Type, fractions)),
    argument('m:num', C.Num),
    argument('m:den', C.Den),
  ),
  element('m:func', C.Func, record('m:funcPr', C.FuncPr), argument('m:fName', C.FName), e),
  element(
    'm:groupChr',
    C.GroupChr,
    record(
      'm:groupChrPr',
      C.GroupChrPr,
      character('m:chr', B.Chr),
      leaf('m:pos', B.Pos, topBottom),
      leaf('m:vertJc', B.VertJc, topBottom),
    ),
    e,
  ),
  element('m:limLow', C.LimLow, record('m:limLowPr', C.LimLowPr), e, lim),
  element('m:limUpp', C.LimUpp, record('m:limUppPr', C.LimUppPr), e, lim),
  element(
    'm:m',
    C.Matrix,
    placeOf('m:mPr'),
    countedRecord(
      'm:mPr',
      C.MPr,
      'm:mr',
      B.Row,
      leaf('m:baseJc', B.BaseJc, baseAlignments),
      flag('m:plcHide', B.PlcHide),
      number('m:rSpRule', B.RSpRule),
      number('m:cGpRule', B.CGpRule),
      number('m:rSp', B.RSp),
      number('m:cSp', B.CSp),
      number('m:cGp', B.CGp),
      group('m:mcs', B.Mcs, new List(items, [column], true)),
    ),
    group('m:mr', C.Mr, new List(items, [e], true)),
  ),
  element(
    'm:nary',
    C.Nary,
    record(
      'm:naryPr',
      C.NaryPr,
      character('m:chr', B.Chr),
      leaf('m:limLoc', B.LimLoc, limits),
      flag('m:grow', B.Grow),
      flag('m:subHide', B.SubHide),
      flag('m:supHide', B.SupHide),
    ),
    sub,
    sup,
    e,
  ),
  element(
    'm:phant',
    C.Phant,
    record(
      'm:phantPr',
      C.PhantPr,
      flag('m:show', B.Show),
      flag('m:zeroWid', B.ZeroWid),
      flag('m:zeroAsc', B.ZeroAsc),
      flag('m:zeroDesc', B.ZeroDesc),
      flag('m:transp', B.Transp),
    ),
    e,
  ),
  element('m:rad', C.Rad, record('m:radPr', C.RadPr, flag('m:degHide', B.DegHide)), argument('m:deg', C.Deg), e),
  element('m:sPre', C.SPre, record('m:sPrePr', C.SPrePr), sub, sup, e),
  element('m:sSub', C.SSub, record('m:sSubPr', C.SSubPr), e, sub),
  element('m:sSubSup', C.SSubSup, record('m:sSubSupPr', C.SSubSupPr, flag('m:alnScr', B.AlnScr)), e, sub, sup),
  element('m:sSup', C.SSup, record('m:sSupPr', C.SSupPr), e, sup),
];

/**
 * What only mathematics knows about a run. Its font, size and the like are in `w:rPr` or `a:rPr`
 * beside it.
 */
const runFormat = new List(items, [
  flag('m:lit', B.Lit),
  flag('m:nor', B.Nor),
  leaf('m:scr', B.Scr, scripts),
  leaf('m:sty', B.Sty, styles),
  brk,
  flag('m:aln', B.Aln),
]);

const letters: Field = {
  items: [C.MText],
  elements: ['m:t', 'w:t'],
  // Text of both kinds is written as the same item, so it comes back as `m:t` in either case.
  encode({ memory }, framing, from) {
    framing.text(memory, C.MText, from.text);
  },
  decode({ stream }, _item, length, into) {
    const child = new XmlElement('m:t');
    child.text = stream.GetString2LE(length);
    // Without this attribute, programs may drop spaces at the ends: ` + ` would come back as `+`.
    if (/^\s|\s$/.test(child.text)) child.set('xml:space', 'preserve');
    into.add(child);
  },
};

/**
 * Reading goes back into `runItems`, so changes may be nested. Nothing is written here, because
 * `encodeChanged` opens the content item itself and uses this field only for the attributes of the
 * change.
 */
const trackedRun = revision({
  items: [c_oSerRevision.ContentRun],
  encode: () => undefined,
  decode: (input, _item, length, into) => runItems.decode(input, length, into),
});

/**
 * `C.Ins` and `C.Del` lead through `trackedRun` to this same list. Below a change, the formatting
 * and letters are therefore read as in a plain run.
 */
const runItems: List = new List(items, [
  group('m:rPr', C.MRPr, runFormat),
  group('w:rPr', C.RPr, textProperties),
  group('a:rPr', C.ARPr, drawnText),
  letters,
  group('w:ins', C.Ins, trackedRun),
  group('w:del', C.Del, trackedRun),
]);

/** A tracked run holds the change, and the change the run: in a file it is the other way round. */
function turnedOut(run: XmlElement): XmlElement {
  // A run that holds `w:ins` around letters becomes `w:ins` around a run with these letters. With
  // `w:ins`, `w:del` and letters inside each other, the inner run is turned as well, which gives
  // `w:ins`, `w:del`, `m:r` and the letters, from the outside in.
  const change = run.child('w:ins') ?? run.child('w:del');
  if (!change) return run;
  const inner = new XmlElement('m:r');
  inner.children = change.children;
  change.children = [turnedOut(inner)];
  return change;
}

function decodeRun(input: Decoder, length: number): XmlElement {
  const run = new XmlElement('m:r');
  runItems.decode(input, length, run);
  return turnedOut(run);
}

/** A run of plain text in an equation is one that is not set as mathematics. */
function fromPlainRun(run: XmlElement): XmlElement {
  // Only the text and `w:rPr` are taken over. Several pieces of text become one: `a` and `b` give
  // a single `m:t` with `ab`.
  const letters = run.all('w:t').map((child) => child.text);
  return xml('m:r', {}, xml('m:rPr', {}, xml('m:nor')), run.child('w:rPr'), xml('m:t', {}, letters.join('')));
}

/** The items of the changes within a run. */
const changeItems: Readonly<Record<string, number>> = { 'w:ins': C.Ins, 'w:del': C.Del };

/** What a run holds, within the changes around it, the outermost first. */
function encodeChanged(out: Encoder, run: XmlElement, [change, ...further]: readonly XmlElement[]): void {
  // With no change left, the run itself is written, and the recursion ends. For an insertion
  // around a deletion the result is `C.Ins`, its content, `C.Del`, its content, and in that the
  // items of the run.
  if (!change) {
    runItems.encode(out, run);
    return;
  }
  const mark = items.open(out.memory, changeItems[change.name]!);
  // The change is passed without its children, so that only its attributes are written. Its runs
  // come from `run`, one at a time.
  trackedRun.encode(out, attributesOf(change));
  const content = items.open(out.memory, c_oSerRevision.ContentRun);
  encodeChanged(out, run, further);
  closeItem(out.memory, content);
  closeItem(out.memory, mark);
}

const isLetters = ({ name }: XmlElement): boolean => name === 'm:t' || name === 'w:t';
/**
 * Only a change with letters directly in it counts. One that holds whole runs is the business of
 * the `change` field.
 */
const isChangeOfLetters = ({ name, children }: XmlElement): boolean => name in changeItems && children.some(isLetters);

/** A run with the changes around it. Where a change stands within, around some letters, these are a run of their own. */
function encodeRun(out: Encoder, framing: Framing, from: XmlElement, changes: readonly XmlElement[] = []): void {
  // A run with `a`, a deleted `b` and `c` becomes three runs, of which the second has the deletion
  // added to its changes. Each piece passes this check again, so a change with letters inside
  // another one is split too.
  if (from.children.some(isChangeOfLetters)) {
    // Everything but letters and their changes goes into every piece; otherwise the later pieces
    // would lose their formatting.
    const format = from.children.filter((child) => !isLetters(child) && !isChangeOfLetters(child));
    for (const child of from.children) {
      if (isLetters(child)) encodeRun(out, framing, xml('m:r', {}, format, child), changes);
      else if (isChangeOfLetters(child))
        encodeRun(out, framing, xml('m:r', {}, format, child.children), [...changes, child]);
    }
    return;
  }
  const mark = framing.open(out.memory, C.MRun);
  encodeChanged(out, from, changes);
  closeItem(out.memory, mark);
}

const run: Field = {
  items: [C.MRun],
  elements: ['m:r', 'w:r'],
  // A `w:r` is rewritten as a mathematical run first, as `runItems` would otherwise lose that it
  // is plain text.
  encode: (out, framing, from) => encodeRun(out, framing, from.name === 'w:r' ? fromPlainRun(from) : from),
  decode: (input, _item, length, into) => void into.add(decodeRun(input, length)),
};

/** The runs of a tracked change, each with the changes around what it holds; elements in it stay as they are. */
const change = (name: string): Field => ({
  items: [],
  elements: [name],
  // This field is for writing only. It has no items, since on reading `turnedOut` puts the change
  // back around each run.
  encode(out, framing, from) {
    const encodeRuns = (changes: readonly XmlElement[]): void => {
      // The last of `changes` is the one being walked through, and those before it lie around it.
      // The order matters, because `encodeChanged` opens them from first to last.
      for (const child of changes.at(-1)!.children) {
        // A change within a change adds to the list: a run in `w:del` in `w:ins` is written with
        // both, the insertion first.
        if (changeItems[child.name]) encodeRuns([...changes, child]);
        else if (child.name === 'm:r') encodeRun(out, framing, child, changes);
        else argumentItems.encodeChild(out, child);
      }
    };
    encodeRuns([from]);
  },
  decode: () => undefined,
});

/**
 * A bare copy, because emptying the element itself would take away the runs that are still to be
 * written.
 */
function attributesOf(from: XmlElement): XmlElement {
  const bare = new XmlElement(from.name);
  bare.attributes.push(...from.attributes);
  return bare;
}

/**
 * The two changes come after `run` and `elements`, whose items they write. They need no items of
 * their own.
 */
const argumentFields: readonly Field[] = [
  group('m:argPr', C.ArgPr, new List(items, [number('m:argSz', B.ArgSz)])),
  run,
  ...elements,
  group('m:ctrlPr', C.CtrlPr, controlFormat),
  change('w:ins'),
  change('w:del'),
];
const argumentItems: List = new List(items, argumentFields, true);

/** What it refers to has another number, or another place, in the file that is written. */
const renumbered = /^w:(comment|perm|moveFrom|moveTo|footnoteRef|endnoteRef)/;
/** The other marks of a file have lower numbers. */
const firstKeptMark = 1_000_000;
const isBookmark = ({ name }: XmlElement): boolean => name.startsWith('w:bookmark');
/**
 * Collects the ids of starts and ends alike, so a bookmark with both ends within the equation is
 * in the list twice.
 */
const marksIn = (from: XmlElement): string[] =>
  isBookmark(from) ? [from.get('w:id') ?? ''] : from.children.flatMap(marksIn);

/**
 * The ids are gathered once, from the outermost element, and handed down. Gathered anew at each
 * level, they would miss an end that stands in another branch.
 */
function lastingCopy(from: XmlElement, marks = marksIn(from)): XmlElement {
  const copy = new XmlElement(from.name);
  copy.attributes.push(...from.attributes);
  copy.text = from.text;
  copy.children = from.children.filter(({ name }) => !renumbered.test(name)).map((child) => lastingCopy(child, marks));
  // An id that occurs twice has both ends in here and moves to the upper range: 12 becomes
  // 1000012. Doing it again changes nothing, as 1000012 leaves the remainder 12. An id that is no
  // number counts as 0.
  const mark = isBookmark(from) ? (from.get('w:id') ?? '') : '';
  // One that ends elsewhere keeps the number that the other end has.
  if (marks.indexOf(mark) !== marks.lastIndexOf(mark))
    copy.set('w:id', firstKeptMark + ((Number(mark) || 0) % firstKeptMark));
  return copy;
}

/** An equation that says more than its items goes back as it came, while nobody changes it. */
const original: Field = {
  items: [C.Original],
  // Most equations say nothing beyond their items and need no copy. For the others the copy has to
  // be made before `leaveLetters`, which takes fields and marks out of `from` itself. What is
  // written from `from` afterwards has only the visible letters.
  encode({ memory, part }, framing, from) {
    if (!saysMore(from)) return;
    const copy = lastingCopy(from);
    // The end of its line stands behind it.
    const last = copy.children.at(-1);
    // Only the copy loses its break. `lineOfOwn` still looks for it in `from` once the equation is
    // written.
    if (last?.children.at(-1)?.name === 'w:br') last.children.pop();
    framing.text(memory, C.Original, encodeSource(part, copy));
    leaveLetters(from);
  },
  // The stored element is handed over as a whole through `instead`; nothing is merged with the
  // items here, unlike in `former`.
  decode({ stream, part, prefixes }, _item, length, into) {
    into.instead = readSource(part, stream.GetString2LE(length), prefixes);
  },
};

/** One that was changed gets back from there what its letters don't tell. */
const former: Field = {
  items: [C.Former],
  encode: () => undefined,
  // `returnMarks` compares the stored letters with those already in `into`, so this item has to
  // come behind the content of the equation. Where the source can't be read, the equation stays as
  // its items describe it.
  decode({ stream, part, prefixes }, _item, length, into) {
    const source = readSource(part, stream.GetString2LE(length), prefixes);
    if (source) returnMarks(into, source);
  },
};

/** An equation: its items are those of its outermost argument. */
export const equation = new List(items, [original, ...argumentFields, former], true);

/** A line ends with a break in the last run of its equation: there it stands between the two. */
const lineOfOwn = (plainRun: List): Field => {
  const line = group('m:oMath', C.OMath, equation);
  return {
    ...line,
    encode(out, framing, from) {
      line.encode(out, framing, from);
      // The break counts only if the last run is also the last child and ends with it. `runItems`
      // has no field for `w:br`, so the break is written as a plain run right behind the equation.
      const last = from.children.findLast((child) => child.name === 'm:r');
      if (last !== from.children.at(-1) || last?.children.at(-1)?.name !== 'w:br') return;
      group('w:r', C.Run, plainRun).encode(out, framing, xml('w:r', {}, xml('w:br')));
    },
  };
};

/** Equations on lines of their own, with what text there is between them. */
export const equationParagraph = (plainRun: List): List =>
  new List(
    items,
    [group('m:oMathParaPr', C.OMathParaPr, equationAlignment), lineOfOwn(plainRun), group('w:r', C.Run, plainRun)],
    true,
  );

/**
 * Settings that hold for all equations of a document. Margins, spacings and the wrap indent are
 * lengths and stand in `ValTwips`, while the others use `Val`; `leaf` finds a value only under the
 * one it is given.
 */
export const equationSettings = new List(items, [
  leaf('m:mathFont', Setting.MathFont, text),
  leaf(
    'm:brkBin',
    Setting.BrkBin,
    choice({ before: c_oKweBrkBin.Before, after: c_oKweBrkBin.After, repeat: c_oKweBrkBin.Repeat }),
  ),
  leaf(
    'm:brkBinSub',
    Setting.BrkBinSub,
    choice({ '--': c_oKweBrkBinSub.MinusMinus, '+-': c_oKweBrkBinSub.PlusMinus, '-+': c_oKweBrkBinSub.MinusPlus }),
  ),
  leaf('m:smallFrac', Setting.SmallFrac, onOff),
  leaf('m:dispDef', Setting.DispDef, onOff),
  leaf('m:lMargin', Setting.LMargin, twips, 'm:val', ValTwips),
  leaf('m:rMargin', Setting.RMargin, twips, 'm:val', ValTwips),
  leaf('m:defJc', Setting.DefJc, justifications),
  leaf('m:preSp', Setting.PreSp, twips, 'm:val', ValTwips),
  leaf('m:postSp', Setting.PostSp, twips, 'm:val', ValTwips),
  leaf('m:interSp', Setting.InterSp, twips, 'm:val', ValTwips),
  leaf('m:intraSp', Setting.IntraSp, twips, 'm:val', ValTwips),
  leaf('m:wrapIndent', Setting.WrapIndent, twips, 'm:val', ValTwips),
  leaf('m:wrapRight', Setting.WrapRight, onOff),
  leaf('m:intLim', Setting.IntLim, limits),
  leaf('m:naryLim', Setting.NaryLim, limits),
]);
