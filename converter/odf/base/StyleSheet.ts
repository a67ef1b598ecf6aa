import { named } from '#pravik/common/base/named.ts';
import { points, share } from './measures.ts';
import type { OdfElement } from './OdfElement.ts';

/** The properties that count for something: its own first, then those of each style behind them. */
export class Properties {
  static readonly none = new Properties([]);
  readonly nodes: readonly OdfElement[];

  constructor(nodes: readonly OdfElement[]) {
    this.nodes = nodes;
  }

  get isEmpty(): boolean {
    return this.nodes.length === 0;
  }

  get(name: string): string | undefined {
    for (const node of this.nodes) {
      const value = node.get(name);
      if (value !== undefined) return value;
    }
    return undefined;
  }

  /** A property that can be given for one side, or for all of them. */
  side(name: string, side: string): string | undefined {
    for (const node of this.nodes) {
      const value = node.get(`${name}-${side}`) ?? node.get(name);
      if (value !== undefined) return value;
    }
    return undefined;
  }

  child(name: string): OdfElement | undefined {
    for (const node of this.nodes) {
      const child = node.child(name);
      if (child) return child;
    }
    return undefined;
  }

  over(base: Properties): Properties {
    if (this.isEmpty) return base;
    return base.isEmpty ? this : new Properties([...this.nodes, ...base.nodes]);
  }

  /** The size of letters in points: a percentage refers to the style behind. */
  fontSize(name = 'fo:font-size'): number | undefined {
    let factor = 1;
    for (const node of this.nodes) {
      const value = node.get(name);
      if (value?.endsWith('%')) factor *= Number.parseFloat(value) / 100 || 1;
      else if (value !== undefined) return (points(value) ?? 12) * factor;
    }
    return factor === 1 ? undefined : 12 * factor;
  }

  /** The colour of letters; "auto" where the page's colour decides. */
  textColor(): string | undefined {
    for (const node of this.nodes) {
      if (node.get('style:use-window-font-color') === 'true') return 'auto';
      const color = node.get('fo:color');
      if (color) return color;
    }
    return undefined;
  }

  /** How much of the letters' colour covers the ground. What a file says of that beside an automatic colour means nothing. */
  textOpacity(): number | undefined {
    for (const node of this.nodes) {
      if (node.get('style:use-window-font-color') === 'true') return undefined;
      const opacity = node.get('loext:opacity');
      if (opacity !== undefined || node.get('fo:color')) return share(opacity);
    }
    return undefined;
  }
}

export interface OdfStyle {
  readonly name: string;
  readonly node: OdfElement;
  /** Made for one place only: what users know as direct formatting. */
  readonly isAutomatic: boolean;
}

const kinds: Readonly<Record<string, readonly string[]>> = named({
  graphic: ['style:graphic-properties', 'loext:graphic-properties'],
});

/** How programs name the styles of single places; others can be missing from whole files. */
const ownStyle = /^(P|T|L|ce|gr|pr)\d+$/;

/** The styles that one part of a file can use. */
export class StyleSheet {
  readonly common: readonly OdfElement[];
  /** Some words may be broken at the ends of lines. */
  hyphenates = false;
  private readonly styles = new Map<string, OdfStyle>();
  private readonly defaults = new Map<string, OdfElement>();
  private readonly named = new Map<string, OdfElement>();
  private readonly fonts = new Map<string, string>();
  private readonly chains = new Map<string, readonly OdfStyle[]>();

  /** @param onLoss hears of a style that was made for one place, and that the file no longer has */
  constructor(
    file: OdfElement | undefined,
    part: OdfElement | undefined,
    private readonly onLoss: () => void = () => undefined,
  ) {
    this.common = file?.child('office:styles')?.children ?? [];
    for (const node of this.common) this.add(node, false);
    for (const node of part?.child('office:automatic-styles')?.children ?? []) this.add(node, true);
    for (const root of [file, part]) {
      for (const face of root?.child('office:font-face-decls')?.children ?? []) {
        this.fonts.set(face.get('style:name') ?? '', firstFamily(face.get('svg:font-family') ?? ''));
      }
    }
  }

  private add(node: OdfElement, isAutomatic: boolean): void {
    const name = node.get('style:name') ?? node.get('draw:name') ?? node.get('table:name') ?? '';
    const family = node.get('style:family') ?? '';
    this.hyphenates ||= node.child('style:text-properties')?.get('fo:hyphenate') === 'true';
    if (node.name === 'style:style') this.styles.set(`${family} ${name}`, { name, node, isAutomatic });
    else if (node.name === 'style:default-style') this.defaults.set(family, node);
    else this.named.set(`${node.name.startsWith('number:') ? 'number' : node.name} ${name}`, node);
  }

  /** A list style, a gradient, …: what has a name, but no family; number formats of all kinds are called "number". */
  find(kind: string, name: string | undefined): OdfElement | undefined {
    return name === undefined ? undefined : this.named.get(`${kind} ${name}`);
  }

  style(family: string, name: string | undefined): OdfStyle | undefined {
    return name === undefined ? undefined : this.styles.get(`${family} ${name}`);
  }

  /** The styles of a family that people see. */
  commonStyles(family: string): OdfStyle[] {
    return [...this.styles].flatMap(([key, style]) =>
      !style.isAutomatic && key.startsWith(`${family} `) ? style : [],
    );
  }

  /** A style with those that it is based on. */
  chain(family: string, name: string | undefined): readonly OdfStyle[] {
    const key = `${family} ${name}`;
    let chain = this.chains.get(key);
    if (!chain) {
      if (ownStyle.test(name ?? '') && !this.style(family, name)) this.onLoss();
      const found: OdfStyle[] = [];
      for (let style = this.style(family, name); style && !found.includes(style); ) {
        found.push(style);
        // Cells of sheets have the usual style below all others, whether these name it or not.
        const usual = family === 'table-cell' ? 'Default' : undefined;
        style = this.style(family, style.node.get('style:parent-style-name') ?? usual);
      }
      this.chains.set(key, (chain = found));
    }
    return chain;
  }

  /** What a chain of styles says about paragraphs, text, cells, …, and with a family, what counts where they say nothing. */
  gather(chain: readonly OdfStyle[], kind: string, family?: string): Properties {
    const nodes: OdfElement[] = [];
    const names = kinds[kind] ?? [`style:${kind}-properties`];
    const base = family === undefined ? undefined : this.defaults.get(family);
    for (const node of [...chain.map((style) => style.node), base]) {
      for (const name of names) {
        const found = node?.child(name);
        if (found) nodes.push(found);
      }
    }
    return nodes.length > 0 ? new Properties(nodes) : Properties.none;
  }

  properties(family: string, name: string | undefined, kind: string): Properties {
    return this.gather(this.chain(family, name), kind, family);
  }

  /** An attribute of the styles themselves, from the first that has it. */
  attribute(family: string, name: string | undefined, attribute: string): string | undefined {
    for (const { node } of this.chain(family, name)) {
      const value = node.get(attribute);
      if (value !== undefined) return value;
    }
    return undefined;
  }

  /** The name of the font; "-asian" and "-complex" are those for other scripts. */
  font(properties: Properties, script: '' | '-asian' | '-complex' = ''): string | undefined {
    for (const node of properties.nodes) {
      const face = node.get(`style:font-name${script}`);
      const family = node.get(script ? `style:font-family${script}` : 'fo:font-family');
      const name = (face !== undefined && this.fonts.get(face)) || (family && firstFamily(family)) || face;
      if (name) return name;
    }
    return undefined;
  }
}

const firstFamily = (families: string): string => {
  const quote = /^\s*(['"])(.*?)\1/.exec(families);
  return (quote ? quote[2]! : families.split(',')[0]!).trim();
};
