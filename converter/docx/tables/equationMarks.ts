import { LCS } from '#pravik/common/text/LCS.ts';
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

/** A letter, or where an element of the equation begins or ends. */
interface Letter {
  readonly sign: string;
  /** The elements of the equation around it. */
  readonly path: string;
  readonly parent: XmlElement;
  /** The run, or the element that begins; null for the end of the parent. */
  readonly node: XmlElement | null;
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
      else if (child.name === 'w:ins') this.read(child, path);
      else if (!properties.test(child.name)) {
        const inner = `${path}/${child.name}`;
        this.letters.push({ sign: 'begin', path: inner, parent, node: child, at: 0 });
        this.read(child, inner);
        this.letters.push({ sign: 'end', path: inner, parent: child, node: null, at: 0 });
      }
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
          this.letters.push({ sign, path, parent, node: run, at });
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
function putBefore({ parent, node, at }: Letter, elements: readonly XmlElement[], removed: number): void {
  const { children } = parent;
  const run = node ?? children.find(({ name }) => name === 'm:ctrlPr');
  let index = run ? children.indexOf(run) : children.length;
  if (run && at > 0) {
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

/** Gives an equation that somebody has changed the numbers and marks of the element that it came from. */
export function returnMarks(into: XmlElement, former: XmlElement): void {
  const { letters: old, marks } = new Reading(former);
  const { letters } = new Reading(into);
  const places = new Map<number, number>();
  new LCS(old, letters, (one, other) => one.sign === other.sign && one.path === other.path).forEachCommonSymbol(
    (from, to) => places.set(from, to),
  );
  const placed = new Map<number, { removed: number; elements: XmlElement[] }>();
  for (const { at, count, elements } of marks) {
    let place = places.get(at) ?? -1;
    if (count === 0) {
      let before = at - 1;
      while (before >= 0 && !places.has(before)) before--;
      place = before < 0 ? 0 : places.get(before)! + 1;
    }
    const own = letters.slice(place, place + count);
    const isWhole = own.every(
      ({ parent, node }, index) =>
        parent === own[0]!.parent && node && isRun(node) && places.get(at + index) === place + index,
    );
    // Somebody has written another number.
    if (place < 0 || !isWhole) continue;
    const known = placed.get(place) ?? { removed: 0, elements: [] };
    known.removed += own.reduce((sum, { sign }) => sum + sign.length, 0);
    known.elements.push(...elements);
    placed.set(place, known);
  }
  // From the end: the places before it stay as they are.
  for (const [at, { removed, elements }] of [...placed].sort(([one], [other]) => other - one))
    if (letters[at]) putBefore(letters[at], elements, removed);
    else into.children.push(...elements);
}
