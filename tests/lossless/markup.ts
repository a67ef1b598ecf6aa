import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { XmlElement } from '#converter/xml/XmlElement.ts';

// What the standard lets files say of drawings, charts, themes and texts. `scripts/build-markup.mjs` has made the text, which is
// read here as patterns: files are made by them, and saved files are held against them.

/** A part of what an element holds: another element with its type, several parts in their order, or one of them. */
interface Part {
  readonly name?: string;
  readonly type?: string;
  readonly parts?: readonly Part[];
  readonly isChoice?: boolean;
  readonly least: number;
  readonly most: number;
}
export interface Attribute {
  readonly name: string;
  readonly isNeeded: boolean;
  readonly kind: string;
}
interface ElementType {
  readonly attributes: readonly Attribute[];
  readonly content: readonly Part[];
}

function parse(tokens: string[]): Part[] {
  const parts: Part[] = [];
  const choices: Part[] = [];
  const close = (): void => void choices.push({ parts: parts.splice(0), least: 1, most: 1 });
  for (let token = tokens.shift(); token !== undefined && token !== ')'; token = tokens.shift()) {
    if (token === '|') {
      close();
      continue;
    }
    const inner = token === '(' ? parse(tokens) : undefined;
    const [name, type = ''] = token.split('=');
    const [, least = '1', most = '1'] =
      { '?': ['', '0', '1'], '*': ['', '0', '9'], '+': ['', '1', '9'] }[tokens[0] ?? ''] ??
      /^\{(\d+),?(\d*)\}$/.exec(tokens[0]?.replace(',}', ',9}') ?? '') ??
      [];
    if (/^([?*+]|\{.*\})$/.test(tokens[0] ?? '')) tokens.shift();
    const many = { least: Number(least), most: Number(most || least) };
    parts.push(inner ? { parts: inner, ...many } : { name: name!, type, ...many });
  }
  if (!choices.length) return parts;
  close();
  return [{ parts: choices, isChoice: true, least: 1, most: 1 }];
}

const types = new Map<string, ElementType>();
for (const line of readFileSync(join(import.meta.dirname, 'markup.txt'), 'utf8')
  .trim()
  .split('\n')) {
  const [name, ...tokens] = line.split(' ');
  const attributes = tokens
    .filter((token) => token.startsWith('@'))
    .map((token) => {
      const [, own, optional, kind] = /^@([^?=]+)(\??)=(.*)$/.exec(token)!;
      return { name: own!, isNeeded: !optional, kind: kind! };
    });
  types.set(name!, { attributes, content: parse(tokens.slice(attributes.length)) });
}

const patternOf = ({ name, parts, isChoice, least, most }: Part): string => {
  const inner = name === 'any' ? '<[^>]*>' : name ? `<${name}>` : parts!.map(patternOf).join(isChoice ? '|' : '');
  return `(?:${inner})${least === 1 && most === 1 ? '' : `{${least},${most === 9 ? '' : most}}`}`;
};
const patterns = new Map<ElementType, RegExp>();

const typesIn = (parts: readonly Part[], found = new Map<string, string>()): Map<string, string> => {
  for (const { name, type, parts: inner } of parts)
    if (inner) typesIn(inner, found);
    else found.set(name!, type!);
  return found;
};

/** The elements of a tree whose children are others than they may be, or stand in another order. */
export function* faultsIn(element: XmlElement, typeName: string): Generator<string> {
  const type = types.get(typeName);
  if (!type) return;
  let pattern = patterns.get(type);
  if (!pattern) patterns.set(type, (pattern = new RegExp(`^${type.content.map(patternOf).join('')}$`)));
  const held = element.children.map(({ name }) => `<${name}>`).join('');
  if (!pattern.test(held)) yield `${element.name}: ${held}`;
  const own = typesIn(type.content);
  for (const child of element.children) yield* faultsIn(child, own.get(child.name) ?? '');
}

/** An own way to make an element, or to leave it out. */
export type Rule = (author: Author, name: string) => string;

/** Writes elements that hold by chance whatever they may. */
export class Author {
  private readonly open: string[] = [];
  private last = 100;

  constructor(
    readonly random: () => number,
    private readonly rules: Readonly<Record<string, Rule | undefined>>,
    private readonly link: (element: string, attribute: string) => string | undefined,
    private readonly isNested: (name: string) => boolean = () => false,
  ) {}

  below = (limit: number): number => Math.floor(this.random() * limit);
  some = <T>(list: readonly T[]): T => list[this.below(list.length)]!;
  next = (): number => ++this.last;
  get depth(): number {
    return this.open.length;
  }
  get parent(): string {
    return this.open.at(-1) ?? '';
  }

  /** Deep inside, elements hold less. */
  private get isWanted(): boolean {
    return this.random() < 0.6 * 0.93 ** this.open.length;
  }

  value(kind: string): string {
    const [, least, most] = /^(-?\d+)\.\.(-?\d+)$/.exec(kind) ?? [];
    if (least !== undefined) return String(Number(least) + this.below(Number(most) - Number(least) + 1));
    const [, length] = /^hex(\d+)$/.exec(kind) ?? [];
    if (length)
      return '0123456789ABCDEF'
        .repeat(2)
        .slice(this.below(8))
        .slice(0, 2 * Number(length))
        .padEnd(2 * Number(length), '0');
    const fixed: Readonly<Record<string, string>> = {
      bool: this.some(['0', '1']),
      double: this.some(['0.25', '1.5', '-3']),
      guid: `{00000000-0000-0000-0000-${String(this.next()).padStart(12, '0')}}`,
      date: '2024-05-06T07:08:09',
      formula: `val ${this.next()}`,
      text: `t${this.next()}`,
    };
    return fixed[kind] ?? this.some(kind.split('|'));
  }

  element(name: string, typeName: string): string {
    const rule = this.rules[name] ?? this.rules[typeName];
    if (rule) return rule(this, name);
    if (typeName.startsWith("'")) return `<${name}>${this.value(typeName.slice(1))}</${name}>`;
    return this.plain(name, typeName);
  }

  /** An element without the rules for it. */
  plain(name: string, typeName: string): string {
    const own = this.attributes(name, typeName);
    if (own === undefined) return '';
    this.open.push(name);
    const held = types
      .get(typeName)!
      .content.map((part) => this.part(part))
      .join('');
    this.open.pop();
    return `<${name}${own}>${held}</${name}>`;
  }

  /** The attributes of an element; nothing where one that it needs can't be made. */
  attributes(name: string, typeName: string): string | undefined {
    const own: string[] = [];
    for (const { name: attribute, kind, isNeeded } of types.get(typeName)!.attributes) {
      if (!isNeeded && this.random() > 0.5) continue;
      const value = kind === 'link' ? this.link(name, attribute) : this.value(kind);
      if (value === undefined && isNeeded) return undefined;
      if (value !== undefined) own.push(` ${attribute}="${value}"`);
    }
    return own.join('');
  }

  /** An element that holds each thing that it may at most once, in the order of the standard. */
  once(name: string, typeName: string): string {
    this.open.push(name);
    const held = [...typesIn(types.get(typeName)!.content)].map(([child, type]) =>
      this.isWanted ? this.element(child, type) : '',
    );
    this.open.pop();
    return `<${name}>${held.join('')}</${name}>`;
  }

  /** Whether such an element is open. */
  isWithin(...names: readonly string[]): boolean {
    return names.some((name) => this.open.includes(name));
  }

  /** What is made within an element that somebody else writes. */
  within(name: string, make: () => string): string {
    this.open.push(name);
    const held = make();
    this.open.pop();
    return held;
  }

  private part({ name, type, parts, isChoice, least, most }: Part): string {
    // An element within its like would go on for ever.
    if (name && this.open.includes(name) && !(this.isNested(name) && this.open.length < 14)) return '';
    const isTold = least > 0 || this.isWanted;
    const count = isTold ? Math.max(least, 1, Math.min(most, 1 + this.below(3))) : 0;
    return Array.from({ length: count }, () => {
      if (name === 'any') return `<zz:any xmlns:zz="urn:zz" v="${this.next()}"/>`;
      if (name) return this.element(name, type!);
      if (!isChoice) return parts!.map((one) => this.part(one)).join('');
      for (let tries = 0; tries < 9; tries++) {
        const made = this.part(this.some(parts!));
        if (made) return made;
      }
      return '';
    }).join('');
  }
}
