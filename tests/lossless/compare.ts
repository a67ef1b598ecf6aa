import type { XmlElement } from '#converter/xml/XmlElement.ts';
import { Definitions, isDefinition, type ListName, references } from './definitions.ts';
import { harmless, harmlessParts } from './harmless.ts';
import type { Link, Part } from './parts.ts';

/** Something that the first file says more often than the second one. */
export interface Loss {
  /** The kind of part that says it. */
  readonly part: string;
  /** An element by its path from the nearest thing that stands in a row of its like, and its attribute behind "@". */
  readonly what: string;
  readonly count: number;
  /** Values that are gone, and those that came in their place. */
  readonly example: string;
}

/** Elements that stand in rows, so that their place among others is no part of what they are. */
const things =
  /^(w:(p|r|tbl|tr|tc|sdt|ins|del|moveFrom|moveTo|sectPr|docPart)|w:(drawing|pict|object)|w:(bookmark|perm|(comment|moveFrom|moveTo)Range)(Start|End)|wp:(inline|anchor)|wps:wsp|wpg:(wgp|grpSp)|[pav]:(sp|pic|grpSp|cxnSp|graphicFrame|p|r|fld|br|tbl|tr|tc|shape|group)|pic:pic|xdr:(sp|pic|grpSp|cxnSp|graphicFrame)|m:(oMath|r|f|e)|c:(ser|pt|dPt)|row|c)$/;

/** Where text is cut into pieces by its formatting, a paragraph's words count and not the pieces. */
const pieces = /^(w:(t|delText|instrText|delInstrText)|a:t)$/;
const paragraphs = /^[wa]:p$/;

/** Elements whose children stand in the order of the text, and children that stand anywhere in it. */
const flows = /(^|[/:])(p|r|body|tc|txbxContent|sdtContent|hdr|ftr|spTree|grpSp|wgp)$/;
const marks = /(Range)?(Start|End)$/;

/** One place in the files, with how often each value stands there. */
class Place {
  readonly values = new Map<string, number>();
  total = 0;
  /** Pairs of children, the first of which stands before the second one. */
  readonly orders = new Set<string>();

  constructor(readonly parent: Place | null) {}

  add(value: string): void {
    this.values.set(value, (this.values.get(value) ?? 0) + 1);
    this.total++;
  }
}

/** A number may be written with more digits than it has. */
const sameNumber = (value: string): string => (/^-?\d*\.\d+(e[-+]?\d+)?$/i.test(value) ? String(Number(value)) : value);

/** What the tables say of a place. */
interface Meaning {
  readonly isIgnored: boolean;
  readonly value: (value: string) => string | undefined;
  readonly isNothing: ((element: XmlElement) => boolean) | undefined;
  /** The list of definitions that its values are ids of. */
  readonly reference: ListName | undefined;
}
const meanings = new Map<string, Meaning>();
function meaningOf(path: string): Meaning {
  let meaning = meanings.get(path);
  if (!meaning) {
    const found = harmless.find(({ what }) => what.test(path));
    const reference = references.find(([place]) => place.test(path))?.[1];
    const { value = sameNumber, isNothing } = found ?? {};
    meaning = { isIgnored: found !== undefined && !found.value && !isNothing, value, isNothing, reference };
    meanings.set(path, meaning);
  }
  return meaning;
}

/** All that an element says, without the order of things. */
class Content {
  readonly places = new Map<string, Place>();
  /** The words of all paragraphs, in their order. */
  private readonly words: string[] = [];
  private readonly texts = new Set<Place>();
  /** The cell that is being read has another value each time. */
  private isResult = false;

  constructor(
    private part: Part,
    private readonly definitions: Definitions,
  ) {
    if (part.root) this.addElement(part.root, '', null, new Map());
  }

  private place(path: string, parent: Place | null): Place {
    let place = this.places.get(path);
    if (!place) this.places.set(path, (place = new Place(parent)));
    return place;
  }

  private addElement(element: XmlElement, above: string, parent: Place | null, words: Map<string, string>): void {
    const { name, attributes, children, text } = element;
    const path = above && !things.test(name) ? `${above}/${name.replace(/^a:lvl\dpPr$/, 'a:lvlNpPr')}` : name;
    const { isIgnored, value, isNothing } = meaningOf(path);
    if (isIgnored || isDefinition(path) || isNothing?.(element)) return;
    const place = this.place(path, parent);
    place.add('');
    if (name === 'c') this.isResult = this.definitions.isVolatile && children.some((child) => child.name === 'f');
    // Cells have the first format where they name none.
    if (name === 'c' && element.get('s') === undefined) this.addAttribute(path, place, 's', '0');
    if (name === 'c' && element.get('t') === 's') {
      this.addCellText(element, path, place);
      return;
    }
    for (let i = 0; i < attributes.length; i += 2) this.addAttribute(path, place, attributes[i]!, attributes[i + 1]!);
    if (pieces.test(name)) words.set(name, (words.get(name) ?? '') + text);
    else if (text.trim()) {
      const said = path === 'c/v' && this.isResult && !text.startsWith('#') ? 'a result' : value(text.trim());
      if (said !== undefined) this.place(`${path}=`, place).add(said);
    }
    if (children.length > 1 && !flows.test(name)) this.addOrders(children, place);
    const isParagraph = paragraphs.test(name);
    const own = isParagraph ? new Map<string, string>() : words;
    for (const child of children) this.addElement(child, path, place, own);
    if (!isParagraph) return;
    // Typed text can make another kind of piece the first one.
    for (const [piece, all] of [...own].sort())
      for (const word of all.split(/\s+/)) {
        if (!word) continue;
        const text = this.place(`${path}/${piece}=`, place);
        text.add(word);
        this.texts.add(text);
        this.words.push(word);
      }
  }

  private addOrders(children: readonly XmlElement[], place: Place): void {
    const names = new Set<string>();
    for (const { name } of children) {
      if (marks.test(name)) continue;
      names.delete(name);
      for (const before of names) place.orders.add(`${before} before ${name}`);
      names.add(name);
    }
  }

  private addAttribute(path: string, parent: Place, name: string, text: string): void {
    const full = `${path}@${name}`;
    const { isIgnored, value, reference } = meaningOf(full);
    if (isIgnored) return;
    const definition = reference && this.definitions.find(reference, text);
    if (definition) {
      const { part } = this;
      this.part = definition.part;
      this.addElement(definition.element, '', parent, new Map());
      this.part = part;
      return;
    }
    const link = /^(r:|(o:)?rel[iI]d$)/.test(name) ? this.part.links.get(text) : undefined;
    const said = value(link ? `${link.kind} ${link.address}`.trim() : text);
    if (said !== undefined) this.place(full, parent).add(said);
  }

  /** Texts of cells stand in a list of their own or in the cell: that makes no difference. */
  private addCellText(cell: XmlElement, path: string, place: Place): void {
    const text = this.definitions.find('sst/si', cell.child('v')?.text ?? '');
    for (const child of text?.element.children ?? []) this.addElement(child, `${path}/is`, place, new Map());
    for (const name of ['r', 's'])
      if (cell.get(name) !== undefined) this.addAttribute(path, place, name, cell.get(name)!);
  }

  /** How much of this stands in another content too, and the other way round, from 0 to 1. */
  likeness(other: Content): number {
    let total = 0;
    let common = 0;
    for (const [path, place] of this.places) {
      total += place.total;
      const values = other.places.get(path)?.values;
      if (values) for (const [value, count] of place.values) common += Math.min(count, values.get(value) ?? 0);
    }
    for (const { total: more } of other.places.values()) total += more;
    return total ? (2 * common) / total : 1;
  }

  lossesIn(saved: Content, part: string): Loss[] {
    const gone = new Map<Place, number>();
    const losses: Loss[] = [];
    for (const [path, place] of this.places) {
      const after = saved.places.get(path)?.values;
      // Programs refuse files whose elements stand in another order than they must.
      const wrong = [...(saved.places.get(path)?.orders ?? [])].find(
        (order) => place.orders.has(order.split(' ').reverse().join(' ')) && !place.orders.has(order),
      );
      const order = `${path}: other order`;
      if (wrong && !meaningOf(order).isIgnored) losses.push({ part, what: order, count: 1, example: wrong });
      const lost = [...place.values].flatMap(([value, count]) => {
        const missing = count - (after?.get(value) ?? 0);
        return missing > 0 ? [[value, missing] as const] : [];
      });
      const count = lost.reduce((sum, [, missing]) => sum + missing, 0);
      if (!count) continue;
      gone.set(place, count);
      // What went with the element around it needs no line of its own.
      const { parent } = place;
      const around = parent && gone.get(parent);
      if (around && count <= Math.ceil((around * place.total) / parent.total)) continue;
      const came = [...(after ?? [])].filter(([value, number]) => number > (place.values.get(value) ?? 0));
      const some = (values: readonly (readonly [string, number])[]): string =>
        values
          .slice(0, 3)
          .map(([value]) => (value.length > 40 ? `${value.slice(0, 40)}…` : value))
          .join(', ');
      const example = came.length ? `${some(lost)} → ${some(came)}` : some(lost);
      losses.push({ part, what: path, count, example });
    }
    const hasAllWords = [...gone.keys()].every((place) => !this.texts.has(place));
    const moved = hasAllWords ? this.findMoved(saved) : undefined;
    if (moved) losses.push({ part, what: 'text: other order', count: 1, example: moved });
    return losses;
  }

  /** The first word that no longer comes behind those before it. */
  private findMoved(saved: Content): string | undefined {
    let at = 0;
    return this.words.find((word) => {
      at = saved.words.indexOf(word, at) + 1;
      return at === 0;
    });
  }
}

const isSame = (first: Uint8Array, second: Uint8Array): boolean =>
  first.length === second.length && first.every((byte, index) => byte === second[index]);

/** Compares two files part by part, along their relationships. */
class Comparison {
  readonly losses: Loss[] = [];
  private readonly done = new Set<Part>();
  private readonly contents = new Map<Part, Content>();
  private readonly firstDefinitions: Definitions;
  private readonly secondDefinitions: Definitions;

  constructor(first: Part, second: Part) {
    this.firstDefinitions = new Definitions(first);
    this.secondDefinitions = new Definitions(second);
    this.compare(first, second, 'package');
  }

  private contentOf(part: Part, definitions: Definitions): Content {
    let content = this.contents.get(part);
    if (!content) this.contents.set(part, (content = new Content(part, definitions)));
    return content;
  }

  private likeness(first: Part, second: Part): number {
    if (!first.root || !second.root) return isSame(first.bytes, second.bytes) ? 1 : 0;
    return this.contentOf(first, this.firstDefinitions).likeness(this.contentOf(second, this.secondDefinitions));
  }

  private compare(first: Part, second: Part, kind: string): void {
    if (this.done.has(first)) return;
    this.done.add(first);
    const label = kind === 'officeDocument' ? (first.root?.name.replace('w:', '').replace('p:', '') ?? kind) : kind;
    if (first.root && second.root) {
      const content = this.contentOf(first, this.firstDefinitions);
      this.losses.push(...content.lossesIn(this.contentOf(second, this.secondDefinitions), label));
    } else if (!isSame(first.bytes, second.bytes)) this.lose(label, 'other bytes', first.name);
    const kinds = new Set([...first.links.values()].map(({ kind }) => kind));
    for (const kind of kinds) this.compareLinks(kind, first, second, label);
  }

  private lose(part: string, what: string, example: string): void {
    this.losses.push({ part, what, count: 1, example });
  }

  private compareLinks(kind: string, first: Part, second: Part, label: string): void {
    if (harmlessParts.some((one) => one.kind.test(kind))) return;
    const own = ({ links }: Part): Link[] => [...links.values()].filter((link) => link.kind === kind);
    const targets = (part: Part): Part[] => [...new Set(own(part).flatMap((link) => link.part ?? []))];
    const addresses = new Set(own(second).map(({ address }) => address));
    for (const { address } of own(first)) {
      if (!address || addresses.has(address)) continue;
      if (!harmlessParts.some((one) => one.kind.test(`${kind} ${address}`))) this.lose(label, `link ${kind}`, address);
    }
    const left = targets(second);
    const wanted = targets(first);
    const known = new Set<Part>();
    for (const [index, part] of wanted.entries()) {
      // Where none is missing they mostly stand in their order; else what is most alike belongs together.
      const expected = wanted.length === left.length ? left[index] : undefined;
      const found = this.mostAlike(part, left, expected);
      // One part can't stand for two, but for pictures and for headers that are the same.
      const isSecond = found?.root && known.has(found) && !/^(header|footer)$/.test(kind);
      if (isSecond && wanted.length > left.length) this.lose(label, `part ${kind}`, part.name);
      if (found) known.add(found);
      if (found) this.compare(part, found, kind);
      else if (!this.done.has(part)) this.lose(label, `part ${kind}`, part.name);
    }
  }

  private mostAlike(part: Part, others: readonly Part[], expected: Part | undefined): Part | undefined {
    // No edit moves a sheet. One that got a number may be more like another, which is as empty as it was.
    if (expected && (others.length === 1 || expected.root?.name === 'worksheet')) return expected;
    const own = expected ? this.likeness(part, expected) : 0;
    if (own > 0.98) return expected;
    const likeness = others.map((other) => this.likeness(part, other));
    const most = Math.max(...likeness);
    if (most > own + 0.01 && most > 0.3) return others[likeness.indexOf(most)];
    return expected;
  }
}

/** What the first file has and the second one lacks, most frequent first. */
export function findLosses(first: Part, second: Part): Loss[] {
  const sums = new Map<string, Loss>();
  for (const loss of new Comparison(first, second).losses) {
    const key = `${loss.part} ${loss.what}`;
    const before = sums.get(key);
    sums.set(key, before ? { ...before, count: before.count + loss.count } : loss);
  }
  return [...sums.values()].sort((one, other) => other.count - one.count);
}

/** The losses of an edit that copies which the smallest edit has not: what that one loses may be lost twice. */
export function lossesBeyond(losses: readonly Loss[], others: readonly Loss[]): Loss[] {
  const known = new Map(others.map(({ part, what, count }) => [`${part} ${what}`, count]));
  return losses.filter(({ part, what, count }) => count > 2 * (known.get(`${part} ${what}`) ?? 0));
}
