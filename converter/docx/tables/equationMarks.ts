import { LCS } from '#pravik/word/compare/LCS.ts';
import { XmlElement, xml } from '../../xml/XmlElement.ts';

// Numbers of equations count themselves, and references lead to marks at them. No item tells of either: an equation takes
// them along in the element that it came from, and gets them back at the letters that are still there.

const fieldMarks = /^w:(fldChar|fldSimple)$/;
const pointMarks = /^w:(bookmarkStart|bookmarkEnd|sym|tab)$/;
const holders = /^w:(fldSimple|hyperlink|smartTag|customXml|sdt|sdtContent)$/;
const properties = /Pr$/;

const isRun = ({ name }: XmlElement): boolean => name === 'm:r' || name === 'w:r';
const isText = ({ name }: XmlElement): boolean => name === 'm:t' || name === 'w:t';

export const saysMore = ({ name, children }: XmlElement): boolean =>
  fieldMarks.test(name) || pointMarks.test(name) || holders.test(name) || children.some(saysMore);

/** The fields around what comes next: of their codes, nobody sees anything. */
class OpenFields {
  private readonly codes: boolean[] = [];

  get depth(): number {
    return this.codes.length;
  }
  get isCode(): boolean {
    return this.codes.includes(true);
  }
  pass(part: XmlElement): void {
    if (part.name !== 'w:fldChar') return;
    const type = part.get('w:fldCharType');
    if (type === 'begin') this.codes.push(true);
    else if (type === 'separate') this.codes[this.codes.length - 1] = false;
    else this.codes.pop();
  }
}

/** Leaves of an equation what its items can tell: the letters that people see. */
export function leaveLetters(from: XmlElement, fields = new OpenFields()): void {
  from.children = from.children.flatMap((child): XmlElement[] => {
    if (properties.test(child.name)) return holders.test(from.name) ? [] : [child];
    fields.pass(child);
    if (isText(child) && fields.isCode) return [];
    leaveLetters(child, fields);
    return holders.test(child.name) ? child.children : [child];
  });
}

interface Letter {
  readonly sign: string;
  /** The elements of the equation around it. */
  readonly path: string;
  readonly parent: XmlElement;
  readonly run: XmlElement;
  readonly at: number;
}
/** What stands at a place between the letters, or for some of them. */
interface Mark {
  readonly at: number;
  readonly count: number;
  readonly elements: readonly XmlElement[];
}

class Reading {
  readonly letters: Letter[] = [];
  readonly marks: Mark[] = [];

  constructor(equation: XmlElement) {
    this.read(equation, '');
  }

  private read(parent: XmlElement, path: string): void {
    const { children } = parent;
    for (let index = 0; index < children.length; index++) {
      const child = children[index]!;
      const at = this.letters.length;
      const end = this.endOfField(children, index);
      if (end > index) {
        const elements = children.slice(index, end);
        const fields = new OpenFields();
        for (const run of elements) this.readRun(run, parent, path, fields);
        this.marks.push({ at, count: this.letters.length - at, elements });
        index = end - 1;
      } else if (holders.test(child.name)) {
        const { letters } = new Reading(child);
        this.letters.push(...letters.map((letter) => ({ ...letter, path: path + letter.path })));
        this.marks.push({ at, count: letters.length, elements: [child] });
      } else if (isRun(child)) this.readRun(child, parent, path);
      else if (pointMarks.test(child.name)) this.marks.push({ at, count: 0, elements: [child] });
      else if (!properties.test(child.name)) this.read(child, child.name === 'w:ins' ? path : `${path}/${child.name}`);
    }
  }

  /** Behind the last run of a field that begins at a place; that place where none does, or where it ends elsewhere. */
  private endOfField(children: readonly XmlElement[], start: number): number {
    const fields = new OpenFields();
    for (let index = start; index < children.length && isRun(children[index]!); index++) {
      for (const part of children[index]!.children) fields.pass(part);
      if (!fields.depth) return index > start ? index + 1 : start;
    }
    return start;
  }

  private readRun(run: XmlElement, parent: XmlElement, path: string, fields?: OpenFields): void {
    for (const part of run.children) {
      fields?.pass(part);
      let at = 0;
      if (isText(part) && !fields?.isCode)
        for (const sign of part.text) {
          this.letters.push({ sign, path, parent, run, at });
          at += sign.length;
        }
      else if (!fields && pointMarks.test(part.name)) {
        const format = run.children.filter(({ name }) => properties.test(name));
        this.marks.push({ at: this.letters.length, count: 0, elements: [xml('m:r', {}, [...format, part])] });
      }
    }
  }
}

const textIn = (run: XmlElement): XmlElement | undefined => run.children.find(isText);

function setText(run: XmlElement, text: string): void {
  const part = textIn(run)!;
  part.text = text;
  part.set('xml:space', 'preserve');
}

/** Puts elements before a letter, in place of some letters from there on. The last ones of an equation come first. */
function putBefore({ parent, run, at }: Letter, elements: readonly XmlElement[], removed = 0): void {
  const { children } = parent;
  let index = children.indexOf(run);
  if (at > 0) {
    const rest = xml(
      'm:r',
      {},
      run.children.map((part) => (isText(part) ? new XmlElement(part.name) : part)),
    );
    const { text } = textIn(run)!;
    setText(rest, text.slice(at));
    setText(run, text.slice(0, at));
    children.splice(++index, 0, rest);
  }
  for (let left = removed; left > 0; ) {
    const text = textIn(children[index]!)?.text ?? '';
    if (text.length > left) setText(children[index]!, text.slice(left));
    else children.splice(index, 1);
    left -= text.length;
  }
  children.splice(index, 0, ...elements);
}

/** What comes to one place of an equation, in the place of some letters from there on. */
interface Placed {
  readonly at: number;
  /** It belongs to the letter before, where the next one stands elsewhere. */
  readonly isBehind: boolean;
  readonly length: number;
  readonly elements: readonly XmlElement[];
}

/** Gives an equation that somebody has changed the numbers and marks of the element that it came from. */
export function returnMarks(into: XmlElement, former: XmlElement): void {
  const { letters: old, marks } = new Reading(former);
  const { letters } = new Reading(into);
  const places = new Map<number, number>();
  new LCS(old, letters, (one, other) => one.sign === other.sign && one.path === other.path).forEachCommonSymbol(
    (from, to) => places.set(from, to),
  );
  const placed = marks.flatMap(({ at, count, elements }): Placed[] => {
    if (count === 0) {
      let before = at - 1;
      while (before >= 0 && !places.has(before)) before--;
      const place = before < 0 ? 0 : places.get(before)! + 1;
      const isBehind = place > 0 && letters[place]?.parent !== letters[place - 1]!.parent;
      const isStart = elements[0]!.name === 'w:bookmarkStart' && place < letters.length;
      return [{ at: place, isBehind: isBehind && !isStart, length: 0, elements }];
    }
    const start = places.get(at) ?? -1;
    const own = letters.slice(start, start + count);
    const isWhole = own.every(
      ({ parent }, index) => parent === own[0]!.parent && places.get(at + index) === start + index,
    );
    if (start < 0 || !isWhole) return [];
    return [{ at: start, isBehind: false, length: own.reduce((sum, { sign }) => sum + sign.length, 0), elements }];
  });
  const orderOf = ({ at, isBehind }: Placed): number => 2 * at - Number(isBehind);
  const groups = new Map<number, Placed>();
  for (const one of placed) {
    const known = groups.get(orderOf(one));
    const elements = [...(known?.elements ?? []), ...one.elements];
    groups.set(orderOf(one), { ...one, length: (known?.length ?? 0) + one.length, elements });
  }
  for (const { at, isBehind, length, elements } of [...groups.values()].sort((a, b) => orderOf(b) - orderOf(a)))
    if (isBehind) {
      const { parent, run } = letters[at - 1]!;
      parent.children.splice(parent.children.indexOf(run) + 1, 0, ...elements);
    } else if (letters[at]) putBefore(letters[at], elements, length);
    else into.children.push(...elements);
}
