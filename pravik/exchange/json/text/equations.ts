/*
 * Writes equations as JSON and builds them again from it. The table kinds drives both directions:
 * the writer finds an entry by the class of an element, the reader by the word in type, so a
 * change to an entry alters both. Each side is a recursion: content is a list of runs and
 * elements, an element holds arguments, and an argument is content again. Looks of arguments
 * travel either inside the argument or in a separate list args, which is matched by position, so
 * both sides must count arguments in the same order.
 */
import * as codes from '../../../common/base/codes/equations.ts';
import { NARY_SubSup, NARY_UndOvr } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { createMathElement } from '../../../word/math/characters/CMathText.ts';
import { CMathBreak, CMPrp } from '../../../word/math/characters/CMPrp.ts';
import { CMathContent, type MathItem } from '../../../word/math/content/CMathContent.ts';
import { CBorderBox, CBox, CPhantom } from '../../../word/math/elements/boxes.ts';
import type { CMathBase } from '../../../word/math/elements/CMathBase.ts';
import type { PlainProperties } from '../../../word/math/elements/CMathPr.ts';
import { CAccent, CBar, CGroupCharacter } from '../../../word/math/elements/characters.ts';
import { CDelimiter } from '../../../word/math/elements/delimiters.ts';
import { CFraction } from '../../../word/math/elements/fractions.ts';
import { CLimit, CMathFunc } from '../../../word/math/elements/limits.ts';
import { CEqArray, CMathMatrix } from '../../../word/math/elements/matrices.ts';
import { CNary } from '../../../word/math/elements/nary.ts';
import { CRadical } from '../../../word/math/elements/radicals.ts';
import { CDegree, CDegreeSubSup } from '../../../word/math/elements/scripts.ts';
import { ParaMath } from '../../../word/math/ParaMath.ts';
import type { ParaRun } from '../../../word/run/ParaRun.ts';
import {
  type Codec,
  flag,
  isObject,
  type JsonObject,
  listOf,
  node,
  number,
  objectOf,
  rowsOf,
  words,
} from '../base/node.ts';
import type { ReaderFromJSON } from '../ReaderFromJSON.ts';
import type { WriterToJSON } from '../WriterToJSON.ts';
import { drawingTextProperties, textProperties } from './textProperties.ts';

/** Where the arguments of an element stand: each under a key, or all in one list. */
type Places = readonly string[] | 'list';

/**
 * One class of element and the words it can have in JSON. The order of places is the order of the
 * element's Content: the writer pairs place and argument by index, and the reader hands the
 * arguments to the constructor in that order.
 */
interface Kind {
  readonly Class: new (properties?: PlainProperties) => CMathBase;
  /** What tells the element's own type: its word, its property key, and where its arguments are. */
  readonly forms: Readonly<Record<string, { key: string; type?: number; places: Places }>>;
  /** Properties that have words. */
  readonly words?: Readonly<Record<string, Codec<number>>>;
}

/** A choice between two: any other word means the second. */
const choice = (first: string, value: number, second: string, other: number): Codec<number> => ({
  // A value other than the first is written as the second word, too. With pos of a group
  // character, a missing word reads as LOCATION_TOP.
  write: (given) => (given === value ? first : second),
  read: (json) => (json === first ? value : other),
});

const baseAlignment = words({
  center: codes.BASEJC_CENTER,
  top: codes.BASEJC_TOP,
  bottom: codes.BASEJC_BOTTOM,
  inline: codes.BASEJC_INLINE,
  inside: codes.BASEJC_INSIDE,
  outside: codes.BASEJC_OUTSIDE,
});
const fractionKinds = words({
  bar: codes.BAR_FRACTION,
  skw: codes.SKEWED_FRACTION,
  lin: codes.LINEAR_FRACTION,
});
const limitPlace = words({ undOvr: NARY_UndOvr, subSup: NARY_SubSup });

const one = (type: string, key: string, places: Places): Kind['forms'] => ({ [type]: { key, places } });

/**
 * The writer takes the first entry whose class matches, so a class that extends another one in
 * this table has to stand before it. Within forms the first word is the fallback, and for radicals
 * the writer counts on the order degree, then square.
 */
const kinds: readonly Kind[] = [
  {
    Class: CFraction,
    forms: one('fraction', 'fPr', ['num', 'den']),
    words: {
      type: {
        write: (value, writer) => fractionKinds.write(value, writer) ?? 'noBar',
        read: (json, reader) => fractionKinds.read(json, reader) ?? codes.NO_BAR_FRACTION,
      },
    },
  },
  {
    Class: CDegree,
    forms: {
      // The word for a script below has a "p" as well.
      supScript: { key: 'sSubPr', type: codes.DEGREE_SUBSCRIPT, places: ['e', 'sub'] },
      superScript: { key: 'sSupPr', type: codes.DEGREE_SUPERSCRIPT, places: ['e', 'sup'] },
    },
  },
  {
    Class: CDegreeSubSup,
    forms: {
      preSubSupScript: { key: 'sPrePr', type: codes.DEGREE_PreSubSup, places: ['e', 'sub', 'sup'] },
      subSupScript: { key: 'sSubSupPr', type: codes.DEGREE_SubSup, places: ['e', 'sub', 'sup'] },
    },
  },
  {
    Class: CRadical,
    forms: {
      radDegree: { key: 'radPr', places: ['deg', 'e'] },
      radSquare: { key: 'radPr', places: ['deg', 'e'] },
    },
  },
  {
    Class: CNary,
    forms: one('nary', 'naryPr', ['sub', 'sup', 'e']),
    words: {
      limLoc: {
        write: (value, writer) => limitPlace.write(value, writer) ?? '',
        // Whoever says nothing has them where the document says.
        read: (json, reader) => (json === '' ? undefined : (limitPlace.read(json, reader) ?? NARY_SubSup)),
      },
    },
  },
  { Class: CEqArray, forms: one('eqArray', 'eqArrPr', 'list'), words: { baseJc: baseAlignment } },
  {
    Class: CDelimiter,
    forms: one('delimiter', 'dPr', 'list'),
    words: {
      shp: choice('centered', codes.DELIMITER_SHAPE_CENTERED, 'match', codes.DELIMITER_SHAPE_MATCH),
    },
  },
  { Class: CMathFunc, forms: one('mathFunc', 'funcPr', ['fName', 'e']) },
  { Class: CAccent, forms: one('accent', 'accPr', ['e']) },
  {
    Class: CGroupCharacter,
    forms: one('groupChr', 'groupChrPr', ['e']),
    words: {
      pos: choice('bot', codes.LOCATION_BOT, 'top', codes.LOCATION_TOP),
      vertJc: choice('top', codes.VJUST_TOP, 'bot', codes.VJUST_BOT),
    },
  },
  { Class: CBorderBox, forms: one('borderBox', 'borderBoxPr', ['e']) },
  { Class: CBox, forms: one('box', 'boxPr', ['e']) },
  {
    Class: CBar,
    forms: one('bar', 'barPr', ['e']),
    words: { pos: words({ bot: codes.LOCATION_BOT, top: codes.LOCATION_TOP }) },
  },
  { Class: CPhantom, forms: one('phantom', 'phantPr', ['e']) },
  {
    Class: CLimit,
    forms: {
      limUpp: { key: 'limUppPr', type: codes.LIMIT_UP, places: ['e', 'limit'] },
      limLow: { key: 'limLowPr', type: codes.LIMIT_LOW, places: ['e', 'limit'] },
    },
  },
  { Class: CMathMatrix, forms: one('matrix', 'mPr', 'list'), words: { baseJc: baseAlignment } },
];
/**
 * Words must differ across the whole table, since a later entry with the same word would replace
 * the earlier one here. The form comes along with the kind: limLow leads to CLimit with the type
 * LIMIT_LOW and the key limLowPr.
 */
const kindByWord = new Map(
  kinds.flatMap((kind) => Object.entries(kind.forms).map(([type, form]) => [type, { kind, form }])),
);

/** What an element's own type, the number of its arguments and the groups of its columns say is told in other ways. */
const toldElsewhere: ReadonlySet<string> = new Set(['column', 'mcs', 'brk']);

/** A fraction's arguments, and one script alone, say more than their content. */
const isWrapped = (element: CMathBase, index: number): boolean =>
  element instanceof CFraction || (element instanceof CDegree && index === 1);

const run = rowsOf<CMPrp>();
const breaks = rowsOf<CMathBreak>();
const breakNode = node(() => new CMathBreak(), [breaks('alnAt', 'alnAt', number)]);
const runProperties = node(
  () => new CMPrp(),
  [
    run('aln', 'aln', flag),
    run('brk', 'brk', breakNode),
    run('lit', 'lit', flag),
    run('nor', 'nor', flag),
    run('scr', 'scr', number),
    run('sty', 'sty', number),
  ],
);

export const equationWriting = methodsOf<WriterToJSON>()({
  SerParaMath({ Jc, Root }: ParaMath): JsonObject {
    return { ...(Jc !== undefined && { jc: Jc }), content: this.SerMathContent(Root), type: 'paraMath' };
  },

  /** The runs and the elements of one argument. */
  SerMathContent({ Content }: CMathContent): unknown[] {
    // Empty runs and placeholders are left out, so an argument with nothing else in it is written
    // as an empty list. Elements stay even where their arguments are empty.
    return Content.filter((item) => !item.IsRun() || (item.Content.length > 0 && !item.IsPlaceholder())).map((item) =>
      item.IsRun() ? this.SerMathRun(item) : this.SerMathElement(item),
    );
  },

  SerMathRun(item: ParaRun): JsonObject {
    return {
      ...this.runFrame(item),
      mathPr: runProperties.write(item.MathPrp, this),
      content: [String.fromCodePoint(...item.Content.map((element) => element.GetCodePoint()))],
      type: 'mathRun',
    };
  },

  SerMathElement(element: CMathBase): JsonObject {
    // An element of a class that the table lacks makes this throw, as nothing is found to take
    // apart; a new class needs an entry in kinds first.
    const { Class, forms, words: codecs = {} } = kinds.find((kind) => element instanceof kind.Class)!;
    const held = element.Pr.toObject();
    const own = 'type' in element.Pr ? element.Pr.type : undefined;
    const names = Object.keys(forms);
    // For a limit of type LIMIT_LOW the form limLow matches by its type. A fraction's type is
    // listed by no form, so it falls back on the first word, fraction, and the type goes out as a
    // property instead. Radicals are told by their own type alone: SQUARE_RADICAL gives radSquare,
    // anything else radDegree.
    const type =
      Class === CRadical
        ? names[own === codes.SQUARE_RADICAL ? 1 : 0]!
        : (names.find((name) => forms[name]!.type === own) ?? names[0]!);
    const { key, places, type: told } = forms[type]!;
    const isOfDocument = element.Paragraph?.bFromDocument !== false;
    const codec = isOfDocument ? textProperties : drawingTextProperties;
    const properties: Record<string, unknown> = { ctrlPr: codec.write(element.CtrPrp, this) };
    for (const [name, value] of Object.entries(held)) {
      // The type is skipped only where the word already tells it, as with supScript; a fraction's
      // type stays.
      if (toldElsewhere.has(name) || (name === 'type' && told !== undefined)) continue;
      properties[name] = codecs[name] ? codecs[name].write(value as number, this) : value;
    }
    if (element instanceof CBox && element.Pr.brk) properties['brk'] = breakNode.write(element.Pr.brk, this);
    // The cells of a matrix are taken row by row, other arguments in their order. Flattened, the
    // third cell of the second row in a matrix of three columns has index 5, and the reader
    // arrives at the same number.
    const cells =
      element instanceof CMathMatrix
        ? Array.from({ length: element.nRow }, (_row, row) =>
            Array.from({ length: element.nCol }, (_cell, column) => element.getContentElement(row, column)),
          )
        : [element.Content];
    /** What arguments say beside their content. */
    const looks = cells.flat().map((argument, index) => {
      const argSize = argument.GetArgSize();
      // null stands for an argument that has nothing to tell here or that has an object of its own
      // below. The nulls keep the places: a superscript whose base alone has a look gives args
      // with that look first and null second.
      const isTold = isWrapped(element, index) || (!argSize && argument.CtrPrp.Is_Empty());
      return isTold ? null : { ...(argSize && { argSize }), ctrlPr: codec.write(argument.CtrPrp, this) };
    });
    const args = looks.some((look) => look !== null) ? { args: looks } : {};
    if (element instanceof CMathMatrix) {
      properties['mcs'] = element.Pr.mcs.map(({ count, mcJc }) => ({ count, mcJc }));
      const rows = cells.map((row) => row.map((cell) => this.SerMathContent(cell)));
      return { [key]: properties, mr: rows, ...args, type };
    }
    if (places === 'list')
      return {
        [key]: properties,
        e: element.Content.map((argument) => this.SerMathContent(argument)),
        ...args,
        type,
      };
    const given = places.map((place, index) => {
      const argument = element.Content[index]!;
      const content = this.SerMathContent(argument);
      if (!isWrapped(element, index)) return [place, content];
      const argPr = { argSize: argument.GetArgSize() };
      const ctrlPr = codec.write(argument.CtrPrp, this);
      return [place, element instanceof CFraction ? { argPr, ctrlPr, content, type: place } : { argPr, content }];
    });
    return { [key]: properties, ...Object.fromEntries(given), ...args, type };
  },
});

/** Values that a property of an element can have. */
const isPlain = (value: unknown): boolean => typeof value === 'boolean' || Number.isFinite(value) || value === null;

/** More columns than cells would be made up. */
function readGroups(json: unknown, widest: number): { count: number; mcJc: number }[] {
  const groups = listOf(json).map((group) => {
    const { count, mcJc } = objectOf(group);
    return { count: number.read(count, null) ?? 1, mcJc: number.read(mcJc, null) ?? codes.MCJC_CENTER };
  });
  const isSound = groups.every(({ count }) => Number.isInteger(count) && count > 0);
  // All or nothing: with three cells in the widest row, counts 2 and 1 are kept, while 2 and 2
  // make four columns and give no groups. A count of 0 or 1.5 drops the groups as well; a missing
  // one counts as 1.
  return isSound && groups.reduce((sum, { count }) => sum + count, 0) <= widest ? groups : [];
}

export const equationReading = methodsOf<ReaderFromJSON>()({
  ParaMathFromJSON(json: unknown): ParaMath {
    const { jc, content } = objectOf(json);
    const equation = new ParaMath();
    equation.Jc = number.read(jc, this);
    equation.Root.Concat_ToEnd(this.MathContentFromJSON(content));
    // Corrected once from the root, after the whole tree has been attached.
    equation.Root.Correct_Content(true);
    return equation;
  },

  MathContentFromJSON(json: unknown): MathItem[] {
    return listOf(json).flatMap((item): MathItem[] => {
      const { type } = objectOf(item);
      if (type === 'mathRun') return [this.MathRunFromJSON(item)];
      const element = this.MathElementFromJSON(item);
      return element ? [element] : [];
    });
  },

  MathRunFromJSON(json: unknown): ParaRun {
    const { rPr, mathPr, content } = objectOf(json);
    const made = new CMathContent().createMathRun();
    if (isObject(rPr)) made.Pr = this.readTextPr(rPr);
    const look = runProperties.read(mathPr, this);
    if (look) made.MathPrp = look;
    const letters = listOf(content)
      .filter((part) => typeof part === 'string')
      .join('');
    // Array.from goes by code points, so a letter outside the basic plane, which takes two units
    // in a string, stays one element; a loop over indexes would split it.
    made.ConcatToContent(Array.from(letters, (letter) => createMathElement(letter.codePointAt(0)!)));
    this.readReview(json, made);
    return made;
  },

  MathElementFromJSON(json: unknown): CMathBase | null {
    const given = objectOf(json);
    const found = kindByWord.get(String(given['type']));
    if (!found) return null;
    const { kind, form } = found;
    const { ctrlPr, brk, mcs, ...held } = objectOf(given[form.key]);
    const properties: Record<string, unknown> = { ctrPrp: this.readTextPr(ctrlPr) };
    for (const [name, value] of Object.entries(held)) if (isPlain(value)) properties[name] = value;
    // Runs after the plain values, so the decoded word wins. It goes through all words of the
    // kind, given or not, which is how defaults arise: a delimiter without shp gets
    // DELIMITER_SHAPE_MATCH.
    for (const [name, codec] of Object.entries(kind.words ?? {})) properties[name] = codec.read(held[name], this);
    // Set after the properties, so the word of the element outranks a type written among them.
    if (form.type !== undefined) properties['type'] = form.type;
    if (kind.Class === CRadical) properties['degHide'] = given['type'] === 'radSquare';
    if (isObject(brk)) properties['brk'] = breakNode.read(brk, this);

    const looks = listOf(given['args']);
    const argument = (place: unknown, index: number): CMathContent => {
      // The place is either a bare list or an object. With a bare list the defaults step in: the
      // content is the place itself, and size and look come from the entry of args at this index.
      // What the object says for itself goes before args.
      const {
        argPr = looks[index],
        ctrlPr: look = objectOf(looks[index])['ctrlPr'],
        content = place,
      } = objectOf(place);
      const made = new CMathContent();
      made.Concat_ToEnd(this.MathContentFromJSON(content));
      const size = number.read(objectOf(argPr)['argSize'], this);
      if (size) made.SetArgSize(size);
      if (isObject(look)) made.CtrPrp = this.readTextPr(look);
      return made;
    };
    if (kind.Class === CMathMatrix) {
      const cells = listOf(given['mr']).map(listOf);
      // Rows may differ in length, so the index of a row's first cell is the sum of the lengths
      // before it: rows of 2, 3 and 1 cells start at 0, 2 and 5.
      const starts = cells.map((_row, row) => cells.slice(0, row).reduce((sum, { length }) => sum + length, 0));
      const rows = cells.map((row, at) => row.map((cell, column) => argument(cell, starts[at]! + column)));
      const widest = Math.max(1, ...rows.map(({ length }) => length));
      return new CMathMatrix({ ...properties, row: rows.length || 1, mcs: readGroups(mcs, widest), mrs: rows });
    }
    if (form.places !== 'list')
      return new kind.Class({
        ...properties,
        content: form.places.map((place, index) => argument(given[place], index)),
      });
    const content = listOf(given['e']).map(argument);
    // The counts come from the list and stand after the spread, so a row or column among the
    // properties can't disagree with the arguments. Equation arrays and delimiters both pass
    // through here, and each gets both counts.
    return new kind.Class({ ...properties, content, row: content.length, column: content.length });
  },
});
