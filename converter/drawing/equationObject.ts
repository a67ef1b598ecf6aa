/*
 * Turns the binary records of an embedded equation into Office math XML. equationOfObject cuts the
 * records out of the object's stream, EquationReader parses them into a tree of parts, and
 * EquationWriter walks that tree recursively. Letters are first collected as atoms, since a later
 * script or a neighbour of the same look may still claim them, and become elements when their line
 * ends. Whatever has no known meaning throws UnknownEquationError, which equationOfRecords turns
 * into no result, so an equation is converted in whole or not at all.
 */
import { streamOf } from '../compound/embeddedFile.ts';
import { symbolToUnicode } from '../pictures/metafile/symbolFont.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import {
  type EquationCharacter,
  type EquationPart,
  EquationReader,
  type EquationTemplate,
  UnknownEquationError,
} from './equationRecords.ts';

// Equations of older files are objects of a program of their own, with records that tell how they are built. What they say
// becomes an equation of today. One with anything that nobody here knows stays the picture that it is.

const streamName = 'Equation Native';

/** What a letter is in an equation. */
const Style = {
  text: 1,
  function: 2,
  smallGreek: 4,
  capitalGreek: 5,
  symbol: 6,
  vector: 7,
  number: 8,
  extra: 11,
  sign: 22,
  marker: 23,
  space: 24,
} as const;

/** A piece of a line: letters, which may join their neighbours, or an element with arguments. */
interface Atom {
  /**
   * An atom with an element is finished and never merges with its neighbours. One with letters
   * keeps its style, because merging and the reach of scripts depend on it.
   */
  readonly letters?: string;
  readonly style?: number;
  readonly element?: XmlElement;
}

const value = (name: string, val: string | number): XmlElement => xml(name, { 'm:val': val });
const run = (letters: string, ...properties: readonly XmlElement[]): XmlElement =>
  xml('m:r', {}, properties.length ? xml('m:rPr', {}, properties) : undefined, xml('m:t', {}, letters));
/**
 * Absent content still gives the element, only empty, so that a place such as m:sub or m:deg is
 * written even when it is hidden.
 */
const argument = (name: string, content: readonly XmlElement[] | undefined): XmlElement => xml(name, {}, content);

/**
 * The return type never lets this stand as the last choice in an expression, after ?? or in a
 * conditional. The error leaves all levels of the recursion at once.
 */
const unknown = (what: string): never => {
  throw new UnknownEquationError(what);
};

// Letters

/** From a hair to the width of a letter. */
const spaces: Readonly<Record<number, string>> = { 1: '\u200a', 2: '\u2009', 3: '\u2005', 4: '\u2004', 5: '\u2003' };

/**
 * Styles whose codes are places in a symbol font. A style that is missing here keeps its code as
 * the Unicode character.
 */
const fonts: Readonly<Record<number, string>> = {
  [Style.smallGreek]: 'Symbol',
  [Style.capitalGreek]: 'Symbol',
  [Style.symbol]: 'Symbol',
  [Style.sign]: 'Symbol',
  [Style.extra]: 'MT Extra',
};

function lettersOf({ style, code, isOfFont }: EquationCharacter): string {
  // A marker gives no letters. Its atom then produces no run, and scripts that wait for a letter
  // pass over it.
  if (style === Style.marker) return '';
  // The low byte alone chooses the width: 0x105 & 255 = 5 gives the widest space, and a number
  // without an entry gives a thin one.
  if (style === Style.space) return spaces[code & 255] ?? '\u2009';
  const font = fonts[style];
  // A code is a place in the font if it is one byte and the record says so, or if it lies in the
  // private range 0xF000 to 0xF0FF. For example, 0xA3 in the symbol style becomes ≤.
  const isPlace = (isOfFont && code < 0x100) || (code >= 0xf000 && code < 0xf100);
  const letter = font && isPlace ? symbolToUnicode(font, String.fromCharCode(code)) : String.fromCharCode(code);
  // A sign without a place among all scripts.
  return /[\p{Cc}\p{Co}\p{Cs}]/u.test(letter) ? unknown(`letter ${code}`) : letter;
}

/**
 * Combining signs by the number of the mark. A number that is neither here, among the primes nor
 * the strike makes the equation unknown.
 */
const accents: Readonly<Record<number, string>> = {
  2: '\u0307',
  3: '\u0308',
  4: '\u20db',
  8: '\u0303',
  9: '\u0302',
  11: '\u20d7',
  12: '\u20d6',
  13: '\u20e1',
  14: '\u20d1',
  15: '\u20d0',
  17: '\u0305',
  19: '\u0311',
  20: '\u0306',
  24: '\u20dc',
};
const primes: Readonly<Record<number, string>> = { 5: '′', 6: '″', 7: '‵', 18: '‴' };
const struckOut = 10;

const accent = (sign: string, content: readonly XmlElement[]): XmlElement =>
  xml('m:acc', {}, xml('m:accPr', {}, value('m:chr', sign)), argument('m:e', content));

function withMarks(letters: string, { style, marks }: EquationCharacter): Atom {
  let atom: Atom = { letters, style };
  // Marks apply in their order, each around the result of those before: 9 and then 5 put a hat on
  // the letter and a prime on the whole.
  for (const mark of marks) {
    const content = elementsOf([atom]);
    if (accents[mark]) atom = { element: accent(accents[mark], content) };
    else if (primes[mark])
      atom = { element: xml('m:sSup', {}, argument('m:e', content), argument('m:sup', [run(primes[mark])])) };
    else if (mark === struckOut && atom.letters) {
      // NFC joins the letter and the stroke where Unicode has one character for both, so = becomes
      // ≠. The atom stays letters and can still join its neighbours, which is why a strike after
      // an accent is refused.
      const struck = `${atom.letters}\u0338`.normalize('NFC');
      atom = { letters: struck, style };
    } else unknown(`mark ${mark}`);
  }
  return atom;
}

/**
 * Returns one property at most, and elementsOf relies on that when it compares only the first.
 * Styles without a property keep the usual look of math letters.
 */
function propertiesOf(style: number | undefined): XmlElement[] {
  if (style === Style.text) return [xml('m:nor')];
  if (style === Style.function || style === Style.capitalGreek) return [value('m:sty', 'p')];
  return style === Style.vector ? [value('m:sty', 'b')] : [];
}

/** Letters that look alike stand in one run. */
function elementsOf(atoms: readonly Atom[]): XmlElement[] {
  const elements: XmlElement[] = [];
  for (let i = 0; i < atoms.length; i++) {
    const { element, style } = atoms[i]!;
    if (element) {
      elements.push(element);
      continue;
    }
    const properties = propertiesOf(style);
    const look = properties[0]?.name;
    let letters = atoms[i]!.letters ?? '';
    // Takes in the following atoms while their look is the same, and moves i past them so that
    // they are not written twice. Number, variable and symbol have no property, so 2, x and +
    // become the single run 2x+.
    for (let next = atoms[i + 1]; next && !next.element; next = atoms[i + 1]) {
      const [other] = propertiesOf(next.style);
      if (other?.name !== look || other?.get('m:val') !== properties[0]?.get('m:val')) break;
      letters += next.letters ?? '';
      i++;
    }
    if (letters) elements.push(run(letters, ...properties));
  }
  return elements;
}

/** An empty place would show a box that asks for letters. */
const nothing = [run('\u200b')];

// Templates

const fences: readonly (readonly [left: string, right: string])[] = [
  ['⟨', '⟩'],
  ['(', ')'],
  ['{', '}'],
  ['[', ']'],
  ['|', '|'],
  ['‖', '‖'],
  ['⌊', '⌋'],
  ['⌈', '⌉'],
];
/** Those of the older version that have other brackets on each side. */
const mixedFences: Readonly<Record<number, readonly [left: string, right: string]>> = {
  8: ['[', '['],
  9: [']', ']'],
  10: [']', '['],
  11: ['[', ')'],
  12: ['(', ']'],
};

/**
 * Each entry of the content gets an m:e of its own, by which a bracket with two halves keeps them
 * apart.
 */
function fence([left, right]: readonly [string, string], content: readonly (readonly XmlElement[])[]): XmlElement {
  const signs = [value('m:begChr', left), value('m:endChr', right)];
  return xml(
    'm:d',
    {},
    xml('m:dPr', {}, signs),
    content.map((one) => argument('m:e', one)),
  );
}

/** The older version counts the forms of a template, the newer one has a bit for each side. */
function sides(version: 3 | 5, variation: number): [isLeft: boolean, isRight: boolean] {
  // In version 3, form 0 has both sides, 1 only the left and 2 only the right. In version 5 the
  // same three are 3, 1 and 2.
  if (version === 3) return [variation !== 2, variation !== 1];
  return [(variation & 1) !== 0, (variation & 2) !== 0];
}

/** The names that templates have in both versions: the number of each is its place. */
const templates = {
  3: [
    ...new Array<string>(13).fill('fence'),
    ...['root', 'fraction', 'scripts', 'barBelow', 'barAbove', 'arrowLeft', 'arrowRight', 'arrowBoth'],
    ...[
      'integral',
      'integral2',
      'integral3',
      'integralSum',
      'integral2Sum',
      'integral3Sum',
      'braceAbove',
      'braceBelow',
    ],
    ...[
      '∑Sum',
      '∑',
      '∏Sum',
      '∏',
      '∐Sum',
      '∐',
      '⋃Sum',
      '⋃',
      '⋂Sum',
      '⋂',
      'limits',
      'division',
      'slash',
      'sign',
      'signSum',
    ],
    ...['scriptsBefore', 'dirac'],
  ],
  5: [
    ...new Array<string>(10).fill('fence'),
    ...['root', 'fraction', 'barBelow', 'barAbove', 'arrow', 'integral', '∑', '∏', '∐', '⋃', '⋂', 'sign', 'signSum'],
    ...['limits', 'brace', 'bracket', 'division', 'subscript', 'superscript', 'scripts', 'dirac', 'vector', 'tilde'],
    ...['hat', 'arc', 'joint', 'strike', 'box'],
  ],
} as const;

const integrals = ['∫', '∬', '∭'] as const;
const closedIntegrals = ['∮', '∯', '∰'] as const;
/**
 * Signs by which a lower limit such as i=1 or x∈A is told from an upper one.
 */
const relation = /[=∈≤≥<>≠→⊂⊆]/;

type Slot = XmlElement[] | undefined;

/**
 * Gathers the text of all levels, so a relation is found even inside a script or a fraction.
 */
const textIn = (slot: Slot): string => (slot ?? []).map((one) => one.text + textIn(one.children)).join('');

/** A great sign with what stands below and above it. */
function great(sign: string, [main, first, second]: readonly Slot[], isSum: boolean): XmlElement {
  // Where a sum runs from is a relation, where it ends is none.
  const isTurned = relation.test(textIn(second)) && !relation.test(textIn(first));
  // With n first and i=1 second, the two are swapped so that i=1 stands below. If both or neither
  // hold a relation, the first stays below.
  const [below, above] = isTurned ? [second, first] : [first, second];
  const properties = [value('m:chr', sign), value('m:limLoc', isSum ? 'undOvr' : 'subSup')];
  // An absent limit must be hidden expressly, because its empty element is written all the same.
  // An empty line that is not marked as absent counts as present.
  if (!below) properties.push(value('m:subHide', 1));
  if (!above) properties.push(value('m:supHide', 1));
  return xml(
    'm:nary',
    {},
    xml('m:naryPr', {}, properties),
    argument('m:sub', below),
    argument('m:sup', above),
    argument('m:e', main),
  );
}

function limits(base: readonly XmlElement[], below: Slot, above: Slot): XmlElement {
  let content = base;
  // The lower limit goes on first, so with both the upper one encloses the base together with its
  // lower limit.
  if (below) content = [xml('m:limLow', {}, argument('m:e', content), argument('m:lim', below))];
  if (above) content = [xml('m:limUpp', {}, argument('m:e', content), argument('m:lim', above))];
  // Callers need a single element. Several elements without a limit, or none at all, are therefore
  // put into a box.
  return content.length === 1 ? content[0]! : xml('m:box', {}, argument('m:e', content));
}

const bar = (position: 'top' | 'bot', content: readonly XmlElement[]): XmlElement =>
  xml('m:bar', {}, xml('m:barPr', {}, value('m:pos', position)), argument('m:e', content));

function stretched(sign: string, isAbove: boolean, content: readonly XmlElement[]): XmlElement {
  const places = [value('m:pos', isAbove ? 'top' : 'bot'), value('m:vertJc', isAbove ? 'bot' : 'top')];
  return xml('m:groupChr', {}, xml('m:groupChrPr', {}, value('m:chr', sign), places), argument('m:e', content));
}

function fraction([above, below]: readonly Slot[], type?: string): XmlElement {
  const properties = type ? xml('m:fPr', {}, value('m:type', type)) : undefined;
  return xml('m:f', {}, properties, argument('m:num', above), argument('m:den', below));
}

/** What a fenced or signed template adds to its letters: bits of the newer version. */
const Bit = { loop: 4, loops: 12, sum: 64, above: 4, below: 8, left: 16, right: 32 } as const;

/**
 * Writes parts as elements for one version, which decides how selectors and variations are read.
 * It keeps no state between calls, so contentOf can call itself through atomOf, templateOf and
 * slotOf for nested parts.
 */
class EquationWriter {
  constructor(private readonly version: 3 | 5) {}

  /** The parts of a line, or of lines that stand below each other. */
  contentOf(parts: readonly EquationPart[]): XmlElement[] {
    const atoms: Atom[] = [];
    /** Scripts that stand before what they belong to. */
    let waiting: readonly Slot[] | undefined;
    for (const part of parts) {
      // Scripts after a letter come first, since they take atoms already collected and replace
      // them with one element. Those that stand before a letter are refused by addScripts and kept
      // below.
      if (part.kind === 'template' && this.addScripts(part, atoms)) continue;
      const before = this.scriptsBefore(part);
      if (before) {
        waiting = before;
        continue;
      }
      if (part.kind === 'line') {
        // The content of a nested line is already finished, so its letters no longer merge with
        // those outside.
        for (const element of this.contentOf(part.parts)) atoms.push({ element });
        continue;
      }
      const atom = this.atomOf(part);
      // Waiting scripts go to the next atom that shows something. An empty one, such as a marker,
      // is stored and leaves them waiting.
      if (!waiting || !(atom.element || atom.letters)) {
        atoms.push(atom);
        continue;
      }
      const [sub, sup] = waiting;
      waiting = undefined;
      const base = argument('m:e', elementsOf([atom]));
      const [below, above] = [sub, sup].map((script) => (script?.length ? script : nothing));
      atoms.push({ element: xml('m:sPre', {}, argument('m:sub', below), argument('m:sup', above), base) });
    }
    // Scripts that still wait at the end have nothing to stand before, so the equation is given up
    // rather than written without them.
    return waiting ? unknown('scripts without a letter') : elementsOf(atoms);
  }

  private atomOf(part: Exclude<EquationPart, { kind: 'line' }>): Atom {
    switch (part.kind) {
      case 'character':
        return withMarks(lettersOf(part), part);
      case 'template':
        return { element: this.templateOf(part) };
      case 'pile': {
        const lines = part.parts.map((line) => argument('m:e', this.slotOf(line)));
        return { element: xml(lines.length === 1 ? 'm:box' : 'm:eqArr', {}, lines) };
      }
      case 'matrix': {
        const cells = part.parts.map((cell) => argument('m:e', this.slotOf(cell)));
        const rows: XmlElement[] = [];
        // Cells come row after row: six cells in three columns give the slices 0 to 3 and 3 to 6,
        // thus two rows.
        for (let i = 0; i < cells.length; i += part.columns)
          rows.push(xml('m:mr', {}, cells.slice(i, i + part.columns)));
        const columns = xml('m:mcPr', {}, value('m:count', part.columns), value('m:mcJc', 'center'));
        return { element: xml('m:m', {}, xml('m:mPr', {}, xml('m:mcs', {}, xml('m:mc', {}, columns))), rows) };
      }
    }
  }

  private slotOf(part: EquationPart): Slot {
    if (part.kind !== 'line') return this.contentOf([part]);
    // Undefined means that the place does not exist, an empty list that it exists without content.
    // Hidden limits, root degrees and the choice among script elements depend on this difference.
    return part.isNull ? undefined : this.contentOf(part.parts);
  }

  private slotsOf({ parts }: EquationTemplate): Slot[] {
    // Characters directly in a template are its signs, which signOf reads, and not its content.
    // Absent lines stay as undefined, so the places after them keep their index.
    return parts.filter(({ kind }) => kind !== 'character').map((part) => this.slotOf(part));
  }

  private nameOf({ selector }: EquationTemplate): string {
    // The selector is an index into the list, so an entry added or removed there shifts the
    // meaning of all that follow.
    return templates[this.version][selector] ?? unknown(`template ${selector}`);
  }

  /** The places of a script: what stands below comes first. */
  private scriptSlots(template: EquationTemplate): readonly Slot[] | undefined {
    const name = this.nameOf(template);
    // Matches names that begin with scripts or end with script, which covers both versions.
    if (!/^scripts|script$/.test(name)) return undefined;
    const slots = this.slotsOf(template);
    if (slots.length === 2) return slots;
    // A lone slot is the upper script only for a superscript. Otherwise it stays first and counts
    // as the lower one.
    return name === 'superscript' ? [undefined, slots[0]] : slots;
  }

  private scriptsBefore(part: EquationPart): readonly Slot[] | undefined {
    if (part.kind !== 'template') return undefined;
    // Version 3 has a template of its own for scripts in front, while version 5 sets bit 1. Other
    // templates use that bit too, but scriptSlots drops them by name.
    const isBefore = this.version === 3 ? this.nameOf(part) === 'scriptsBefore' : (part.variation & 1) !== 0;
    return isBefore ? this.scriptSlots(part) : undefined;
  }

  /** Scripts belong to the letter before them: to all of a number, and of the name of a function. */
  private addScripts(template: EquationTemplate, atoms: Atom[]): boolean {
    const slots = this.scriptsBefore(template) ? undefined : this.scriptSlots(template);
    if (!slots) return false;
    let start = atoms.length - 1;
    const { style, element } = atoms[start] ?? {};
    const isWhole = style === Style.number || style === Style.function || style === Style.text;
    // Goes back over neighbours of the same style: for 10 with a power, start moves from 1 to 0
    // and the base is 10. For ax it stays on x, because a variable is one letter.
    while (!element && isWhole && start > 0 && atoms[start - 1]!.style === style && !atoms[start - 1]!.element) start--;
    // Removes the base from the atoms, as it now lives inside the script. Without an atom before
    // it, start is -1, is raised to 0, and the base is empty.
    const base = argument('m:e', elementsOf(atoms.splice(Math.max(start, 0))));
    const [sub, sup] = slots;
    const name = sub && sup ? 'm:sSubSup' : sub ? 'm:sSub' : 'm:sSup';
    // If both scripts are absent, the element is m:sSup and still gets an empty m:sup.
    const scripts = [sub && argument('m:sub', sub), (sup || !sub) && argument('m:sup', sup)];
    atoms.push({
      element: xml(
        name,
        {},
        base,
        scripts.map((script) => script || undefined),
      ),
    });
    return true;
  }

  /** The sign that a template draws, where the equation tells it. */
  private signOf({ parts }: EquationTemplate): string | undefined {
    const sign = parts.find((part) => part.kind === 'character');
    return sign && lettersOf(sign);
  }

  private templateOf(template: EquationTemplate): XmlElement {
    const { version } = this;
    const { selector, variation } = template;
    const name = this.nameOf(template);
    const slots = this.slotsOf(template);
    const main = slots[0] ?? [];
    // Zero for version 3, whose variations count forms, so that none of the bit tests below can
    // apply to it.
    const bits = version === 5 ? variation : 0;
    switch (name) {
      case 'fence':
        return fence(this.fenceOf(selector, variation), [main]);
      case 'dirac': {
        const [isLeft, isRight] = sides(version, variation);
        // Absent halves are dropped here, so a bracket with one half gets no empty second place.
        const parts = slots.filter((slot) => slot !== undefined);
        return fence([isLeft ? '⟨' : '|', isRight ? '⟩' : '|'], parts);
      }
      case 'root': {
        const hidden = slots[1] ? undefined : xml('m:radPr', {}, value('m:degHide', 1));
        return xml('m:rad', {}, hidden, argument('m:deg', slots[1]), argument('m:e', main));
      }
      case 'fraction':
        // Bit 2 asks for a slanted form and bit 4 then makes it linear: 6 gives lin, 2 gives skw,
        // and anything without bit 2 stays stacked.
        return fraction(slots, bits & 2 ? (bits & 4 ? 'lin' : 'skw') : undefined);
      case 'slash':
        return fraction(slots, variation === 1 ? 'lin' : 'skw');
      case 'barBelow':
      case 'barAbove': {
        const position = name === 'barAbove' ? 'top' : 'bot';
        const single = bar(position, main);
        // Variation 1 is a double bar, made of one bar around another.
        return variation === 1 ? bar(position, [single]) : single;
      }
      case 'limits':
        return limits(main, slots[1], slots[2]);
      case 'braceAbove':
      case 'braceBelow':
      case 'brace':
      case 'bracket': {
        const isAbove = name === 'braceAbove' || (bits & 1) !== 0;
        const [above, below] = name === 'bracket' ? ['⎴', '⎵'] : ['⏞', '⏟'];
        const braced = stretched(isAbove ? above : below, isAbove, main);
        // The label goes to the side of the brace, so only one of the two limits is ever given.
        return limits([braced], isAbove ? undefined : slots[1], isAbove ? slots[1] : undefined);
      }
      case 'arrow': {
        const isBoth = (bits & Bit.left) !== 0 && (bits & Bit.right) !== 0;
        if (bits & 3) return unknown(`arrow ${bits}`);
        const sign = isBoth ? '↔' : bits & Bit.left ? '←' : '→';
        // The first slot stands above the arrow and the second below, the reverse of the order
        // that limits takes.
        return limits([run(sign)], slots[1], slots[0]);
      }
      case 'vector':
        if (bits & 8) return unknown('a harpoon');
        // Bits 1 and 2 together give both heads, bit 1 alone the left one, and otherwise it points
        // right. Bit 4 puts it below the content.
        return stretched((bits & 3) === 3 ? '↔' : bits & 1 ? '←' : '→', !(bits & 4), main);
      case 'tilde':
        return accent('\u0303', main);
      case 'hat':
        return accent('\u0302', main);
      case 'arc':
        return stretched('⏜', true, main);
    }
    // Arrows of version 3 have their direction in the name and a single text, which variation 1
    // puts below and any other above.
    if (name.startsWith('arrow')) {
      const sign = { arrowLeft: '←', arrowRight: '→', arrowBoth: '↔' }[name] ?? unknown(name);
      return limits([run(sign)], variation === 1 ? main : undefined, variation === 1 ? undefined : main);
    }
    // Limits stand above and below the sign if the name ends in Sum or bit 64 is set: 0x70 & 64 is
    // 64, the same as ∑Sum in version 3.
    const isSum = name.endsWith('Sum') || (bits & Bit.sum) !== 0;
    if (name.startsWith('integral')) return great(this.integralOf(name, variation), slots, isSum);
    if (name.startsWith('sign')) return great(this.signOf(template) ?? unknown('a sign'), slots, isSum);
    // What is left must begin with a mathematical sign, which is then drawn. Names without a
    // conversion, such as division or strike, end here as unknown.
    return /^\p{Sm}/u.test(name) ? great(name[0]!, slots, isSum) : unknown(name);
  }

  private fenceOf(selector: number, variation: number): [string, string] {
    const known = fences[selector];
    if (known) {
      const [isLeft, isRight] = sides(this.version, variation);
      // A missing side is written as an empty sign, since Office math draws a parenthesis where
      // none is named.
      return [isLeft ? known[0] : '', isRight ? known[1] : ''];
    }
    if (this.version === 3) return [...(mixedFences[selector] ?? unknown('a fence'))];
    if (selector === 8) return ['⟦', '⟧'];
    const brackets = ['(', ')', '[', ']'] as const;
    // Each side picks its bracket by two bits. Variation 0x12 gives 2 for the left and 1 for the
    // right, thus [ and ).
    return [brackets[variation & 3]!, brackets[(variation >> 4) & 3]!];
  }

  private integralOf(name: string, variation: number): string {
    const { version } = this;
    const count = version === 5 ? variation & 3 : Number(/\d/.exec(name)?.[0] ?? 1);
    const isSum = name.endsWith('Sum');
    // The forms without and with limits come before those that are closed.
    const firstClosed = count === 1 ? (isSum ? 2 : 3) : 2;
    const isClosed = version === 5 ? (variation & Bit.loops) !== 0 : variation >= firstClosed;
    // Loop bits of 8 and 12 give the integrals with a direction, and 4 the plain closed one. So
    // variation 6 is count 2 with loop 4, which is ∯.
    if (version === 5 && (variation & Bit.loops) > Bit.loop) return (variation & Bit.loops) === 8 ? '∲' : '∳';
    // A count of 0 in version 5 looks up index -1, finds nothing and makes the equation unknown.
    return (isClosed ? closedIntegrals : integrals)[count - 1] ?? unknown('an integral');
  }
}

function read(records: Uint8Array, spacingSize: 1 | 2): XmlElement | undefined {
  const reader = new EquationReader(records, spacingSize);
  const content = new EquationWriter(reader.version).contentOf(reader.readParts());
  return content.length ? xml('m:oMath', {}, content) : undefined;
}

/** The equation of the records that the program keeps; nothing for one that is not understood in full. */
export function equationOfRecords(records: Uint8Array): XmlElement | undefined {
  // The records are tried with one size of spacing and, if that is not understood, with the other.
  // A reading that succeeds but is empty ends the search as well.
  for (const spacingSize of [1, 2] as const) {
    try {
      return read(records, spacingSize);
    } catch (error) {
      // Only an equation that is not understood leads to the next attempt or to no result. Other
      // errors go on to the caller.
      if (!(error instanceof UnknownEquationError)) throw error;
    }
  }
  return undefined;
}

/** The equation of an embedded object, if it is one. */
export function equationOfObject(bytes: Uint8Array): XmlElement | undefined {
  const stream = streamOf(bytes, streamName);
  if (!stream || stream.length < 28) return undefined;
  // The stream may be a view into a larger buffer, so its offset has to be passed on.
  const view = new DataView(stream.buffer, stream.byteOffset, stream.byteLength);
  const start = view.getUint16(0, true);
  // The header gives its own length at byte 0 and that of the records at byte 8, both
  // little-endian. A length beyond the end is cut by subarray, and the reader then meets records
  // that are too short.
  return equationOfRecords(stream.subarray(start, start + view.getUint32(8, true)));
}
