import { type Framing, items } from '#pravik/common/base/memory/itemFraming.ts';
import { keptText } from '#pravik/common/base/records/keptItems.ts';
import { olderForm, olderFormOf, returnOlderForm } from '../drawingml/chartPicture.ts';
import { movedPicture, moveInk } from '../drawingml/ink.ts';
import { isLeftOut } from '../package/leftOut.ts';
import { relink } from '../package/source.ts';
import { usedPrefixes } from '../xml/namespaces.ts';
import { elementToText, XmlElement, xml } from '../xml/XmlElement.ts';
import { readKeptXml } from '../xml/XmlTreeReader.ts';
import type { Body, Decoder, Encoder, KeptLink } from './state.ts';

// What no field of a list takes of an element travels as text in one item of that list, and returns to its place: for
// attributes that is the element, for a child the place behind the one that it followed.

const root = 'kept';
/** What the text holds under its root. */
const kinds = {
  /** A child that no field takes. */
  child: 'child',
  /** What is left of a child of which a field takes the value. */
  part: 'part',
  /** A relationship to a part that is kept. */
  link: 'link',
  /** The alternate contents that the element stands for. */
  alternatives: 'alternatives',
} as const;

/**
 * Puts children into elements that tell their places by a sibling: that has a name, and a place among those of the same
 * name. The siblings are asked for in their order.
 */
function placer(siblings: readonly XmlElement[]) {
  const counts = new Map<string, number>();
  let next = 0;
  let place = 0;
  return (kind: string, index: number, child: XmlElement): XmlElement => {
    for (; next <= index; next++) {
      const { name } = siblings[next]!;
      place = counts.get(name) ?? 0;
      counts.set(name, place + 1);
    }
    return xml(kind, { name: siblings[index]?.name, place: place || undefined }, child);
  };
}

/** What was left of an element; nothing as a rule. */
function leftOf(from: XmlElement): XmlElement | undefined {
  let rest: XmlElement | undefined;
  const { attributes, children } = from;
  for (let i = 0; i < attributes.length; i += 2) {
    if (!from.isLeft(i) || isLeftOut(attributes[i]!)) continue;
    rest ??= new XmlElement(root);
    rest.attributes.push(attributes[i]!, attributes[i + 1]!);
  }
  let placed: ReturnType<typeof placer> | undefined;
  for (let i = 0; i < children.length; i++) {
    const child = children[i]!;
    const left = child.isTaken ? restOf(child) : !isLeftOut(child.name) && child;
    if (!left) continue;
    rest ??= new XmlElement(root);
    placed ??= placer(children);
    rest.add(child.isTaken ? placed(kinds.part, i, left) : placed(kinds.child, i - 1, left));
  }
  return rest;
}

/** What was left of a child that a field took without a list of its own. */
function restOf(child: XmlElement): XmlElement | undefined {
  const left = child.isValue ? leftOf(child) : undefined;
  if (!child.alternatives) return left;
  const rest = left ?? new XmlElement(root);
  rest.add(xml(kinds.alternatives, {}, child.alternatives));
  return rest;
}

/** Writes a child that no field takes, where it stands: for lists in which the order says something. */
export function keepChild(out: Encoder, framing: Framing, child: XmlElement): void {
  child.isTaken = true;
  if (isLeftOut(child.name)) return;
  framing.text(out.memory, keptText, elementToText(relink(child, (id) => out.part.keep(id))));
}

/**
 * Writes an element with a body that knows it, and behind that what the body did not take. Parts that belong to the element
 * and that nobody has read go with it.
 */
export function encodeWhole(out: Encoder, body: Body, from: XmlElement, findLinks?: () => readonly KeptLink[]): void {
  body.encode(out, from);
  if (!body.framing || body.isFlow) return;
  const left = leftOf(from);
  const links = findLinks?.() ?? [];
  const older = olderFormOf(out.part, from);
  if (!left && !from.alternatives && !older && links.length === 0) return;
  const rest = left ?? new XmlElement(root);
  if (from.alternatives) rest.add(xml(kinds.alternatives, {}, from.alternatives));
  if (older) rest.add(older);
  const linked = relink(rest, (id) => out.part.keep(id));
  for (const { name } of links) linked.add(new XmlElement(kinds.link, { 'r:id': name }));
  body.framing.text(out.memory, keptText, elementToText(linked));
  from.alternatives = undefined;
  from.finish();
}

/** The rest of an element, which waits until everything else of it is read; or a child, which stands here. */
export function readKept(input: Decoder, length: number, into: XmlElement): XmlElement | undefined {
  const kept = readKeptXml(input.stream.GetString2LE(length));
  if (kept?.name === root) return kept;
  if (kept) into.add(linkedAgain(input, kept));
  return undefined;
}

function linkedAgain(input: Decoder, kept: XmlElement): XmlElement {
  const element = relink(kept, (name) => input.part.kept(name));
  if (input.prefixes) usedPrefixes(element, input.prefixes);
  return element;
}

function addAttributes(input: Decoder, into: XmlElement, kept: XmlElement): void {
  const { attributes } = linkedAgain(input, Object.assign(new XmlElement(kept.name), { attributes: kept.attributes }));
  for (let i = 0; i < attributes.length; i += 2)
    if (into.get(attributes[i]!) === undefined) into.attributes.push(attributes[i]!, attributes[i + 1]!);
}

/** Gives an element back what was kept of it. What was changed since then counts before that. */
export function returnRest(
  input: Decoder,
  into: XmlElement,
  rest: XmlElement,
  orderOf: (name: string) => number | undefined,
): void {
  addAttributes(input, into, rest);
  const { children } = into;
  const siblings = new Siblings(children);
  for (const holder of rest.children) {
    const [child] = holder.children;
    if (!child) {
      linkedAgain(input, holder);
      continue;
    }
    if (holder.name === kinds.alternatives) {
      const shown = child.child('mc:Fallback')?.children[0];
      const before = shown?.name === into.name ? shown : shown?.child(into.name);
      if (!before) continue;
      const isSame = isUnchanged(before, into);
      const moved = isSame ? undefined : movedPicture(child, before, into);
      if (!isSame && !(moved && isUnchanged(moved, into))) continue;
      into.instead = linkedAgain(input, child);
      if (moved) moveInk(into.instead, before, into);
      continue;
    }
    if (holder.name === olderForm) {
      returnOlderForm(input.part, into, holder, isUnchanged);
      continue;
    }
    const name = holder.get('name');
    const sibling = name === undefined ? -1 : siblings.find(name, Number(holder.get('place') ?? 0));
    if (holder.name === kinds.part) {
      if (sibling >= 0) returnRest(input, children[sibling]!, child, () => undefined);
      continue;
    }
    // A field takes such a child, but could not take this one: meanwhile there may be another.
    if (orderOf(child.name) !== undefined && children.some((other) => other.name === child.name)) continue;
    // Where what it followed is gone, it follows what has come in the place of that.
    const former = name === undefined ? undefined : orderOf(name);
    const own = orderOf(child.name);
    const isBefore = (place: number | undefined): boolean =>
      place !== undefined && (former === undefined ? own !== undefined && place < own : place <= former);
    const behind = sibling < 0 ? children.findLastIndex((other) => isBefore(orderOf(other.name))) : sibling;
    // Extensions end every element, whatever has come behind those that they followed.
    const place = child.name.endsWith('extLst') ? children.length : behind + 1;
    siblings.insert(place, linkedAgain(input, child));
  }
}

/** The same for an element without a list of its own: of the items at the stream's place, only that with the rest counts. */
export function readRest(
  input: Decoder,
  length: number,
  into: XmlElement,
  orderOf: (name: string) => number | undefined = () => undefined,
): void {
  const take = (_item: number, size: number): void => {
    const rest = readKept(input, size, into);
    if (rest) returnRest(input, into, rest, orderOf);
  };
  items.read(input.stream, length, () => undefined, take);
}

/** The children of an element, which are mostly asked for in their order: the search goes on where it was. */
class Siblings {
  private name = '';
  private place = -1;
  private index = -1;

  constructor(private readonly children: XmlElement[]) {}

  /** The place of the child that is the so-manieth of its name; the last one where there are fewer. */
  find(name: string, place: number): number {
    if (name !== this.name || place < this.place) this.start(name);
    for (let i = this.index + 1; i < this.children.length && this.place < place; i++) {
      if (this.children[i]!.name !== name) continue;
      this.index = i;
      this.place++;
    }
    return this.index;
  }

  insert(index: number, child: XmlElement): void {
    this.children.splice(index, 0, child);
    if (index <= this.index) this.start('');
  }

  private start(name: string): void {
    this.name = name;
    this.place = -1;
    this.index = -1;
  }
}

const switches: Readonly<Record<string, string>> = { true: '1', on: '1', false: '0', off: '0' };
/** Lengths go through millimetres and back. */
const rounding = 2;
const isSwitch = (value: string): boolean => value === '0' || value === '1';

function isSameValue(first = '0', second = '0'): boolean {
  const [one, other] = [switches[first] ?? first, switches[second] ?? second];
  if (one === other || (isSwitch(one) && isSwitch(other))) return one === other;
  return Math.abs(Number(one) - Number(other)) <= rounding;
}

const saysNothing = ({ attributes, children, text }: XmlElement): boolean =>
  attributes.length === 0 && text === '' && children.every(saysNothing);

/** Whether an element still says all that it said, and no more. Numbers and relationships are made anew. */
function isUnchanged(before: XmlElement, now: XmlElement): boolean {
  for (const { attributes } of [before, now])
    for (let i = 0; i < attributes.length; i += 2) {
      const name = attributes[i]!;
      if (name === 'id' || name.startsWith('r:') || name.startsWith('xmlns') || isLeftOut(name)) continue;
      if (!isSameValue(before.get(name), now.get(name))) return false;
    }
  const counts = new Map<string, number>();
  for (const child of before.children) {
    const count = counts.get(child.name) ?? 0;
    counts.set(child.name, count + 1);
    const same = now.all(child.name)[count];
    if (same ? !isUnchanged(child, same) : !saysNothing(child)) return false;
  }
  const isNew = (child: XmlElement): boolean => !saysNothing(child) && !counts.has(child.name);
  return before.text === now.text && !now.children.some(isNew);
}
