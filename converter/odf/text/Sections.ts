import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { borderLine, hexColor, points, twips } from '../base/measures.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import { Properties } from '../base/StyleSheet.ts';
import { numberFormat } from './Numbering.ts';
import { defaultStyle } from './namedStyles.ts';
import { paragraphElement } from './order.ts';
import { borderElement } from './paragraphProperties.ts';
import type { Story } from './Story.ts';

const emptyProperties = (node: OdfElement | undefined): Properties => new Properties(node ? [node] : []);

const bands = ['header', 'footer'] as const;
type Band = (typeof bands)[number];

/** What stands above or below the pages of a master, if it is shown. */
function shown(master: OdfElement, name: string): OdfElement | undefined {
  const content = master.child(`style:${name}`);
  return content?.get('style:display') === 'false' ? undefined : content;
}

/** Divides the document where its pages change their form. */
export class Sections {
  hasEvenPages = false;
  private readonly story: Story;
  private readonly masters: ReadonlyMap<string, OdfElement>;
  private readonly references = new Map<string, readonly XmlElement[]>();
  /** Headers and footers that the section before shows. */
  private readonly used = new Set<string>();
  /** Some pages on the left have a header or a footer of their own: then all sections name theirs. */
  private readonly isEvenKnown: boolean;
  private master: string | undefined;
  private columns: OdfElement | undefined;
  private start = 'nextPage';
  private firstNumber: number | undefined;

  constructor(story: Story) {
    this.story = story;
    this.masters = story.document.pack.masters;
    this.isEvenKnown = [...this.masters.values()].some((master) => bands.some((band) => shown(master, `${band}-left`)));
    this.master = this.masters.has(defaultStyle) ? defaultStyle : [...this.masters.keys()][0];
  }

  private layoutOf(name: string | undefined): OdfElement | undefined {
    return this.story.document.pack.pageLayout(name);
  }

  private pageOf(name: string | undefined): Properties {
    return emptyProperties(this.layoutOf(name)?.child('style:page-layout-properties'));
  }

  /** The colour of the pages, as six digits. */
  get background(): string | undefined {
    return hexColor(this.pageOf(this.master).get('fo:background-color'));
  }

  /** The room for lines, in twips. */
  get width(): number {
    const page = this.pageOf(this.master);
    const margins = (twips(page.side('fo:margin', 'left')) ?? 0) + (twips(page.side('fo:margin', 'right')) ?? 0);
    return Math.max((twips(page.get('fo:page-width')) ?? 11_906) - margins, 500);
  }

  /** Begins another section where a paragraph or a table wants pages of another form. */
  enter(node: OdfElement, family: 'paragraph' | 'table', out: XmlElement[]): void {
    const { styles } = this.story;
    const name = node.get(family === 'table' ? 'table:style-name' : 'text:style-name');
    const master = styles.attribute(family, name, 'style:master-page-name');
    if (!master || !this.masters.has(master)) return;
    const number = Number.parseInt(styles.properties(family, name, family).get('style:page-number') ?? '', 10);
    if (out.length > 0) this.close(out, 'nextPage');
    this.master = master;
    this.firstNumber = Number.isNaN(number) ? undefined : number;
  }

  openColumns(node: OdfElement, out: XmlElement[]): boolean {
    const properties = this.story.styles.properties('section', node.get('text:style-name'), 'section');
    const columns = properties.child('style:columns');
    if (!columns || columns.count('fo:column-count', 1, 45) < 2) return false;
    if (out.length > 0) this.close(out, 'continuous');
    this.columns = columns;
    return true;
  }

  closeColumns(out: XmlElement[]): void {
    this.close(out, 'continuous');
    this.columns = undefined;
  }

  private close(out: XmlElement[], next: string): void {
    const end = this.element();
    const last = out[out.length - 1];
    const properties = last?.name === 'w:p' ? last.child('w:pPr') : undefined;
    if (last?.name === 'w:p' && !properties?.child('w:sectPr')) {
      if (properties) properties.add(end);
      else last.children.unshift(paragraphElement([end])!);
    } else out.push(xml('w:p', {}, paragraphElement([end])));
    this.start = next;
    this.firstNumber = undefined;
  }

  /** Adds a header or a footer; without a content it is an empty one. */
  private reference(band: Band, type: string, content?: OdfElement): XmlElement {
    const { document, links } = this.story;
    const isHeader = band === 'header';
    const id = links.add(isHeader ? Types.header : Types.footer, (own) => {
      const blocks = content && this.story.beside(own, document.pack.masterStyles).blocks(content.children, this.width);
      return xml(isHeader ? 'w:hdr' : 'w:ftr', {}, blocks?.length ? blocks : [xml('w:p')]);
    });
    return xml(`w:${band}Reference`, { 'w:type': type, 'r:id': id });
  }

  /** The headers and footers of a kind of page, and those of the first page where it has a kind of its own. */
  private referencesOf(name: string): readonly XmlElement[] {
    const known = this.references.get(name);
    if (known) return known;
    const master = this.masters.get(name)!;
    const following = master.get('style:next-style-name');
    const next = following && following !== name ? this.masters.get(following) : undefined;
    const main = next ?? master;
    const hasFirst = !next && bands.some((band) => shown(main, `${band}-first`));
    if (bands.some((band) => shown(main, `${band}-left`))) this.hasEvenPages = true;
    const found = bands.flatMap((band) => {
      const make = (content: OdfElement | undefined, type: string): XmlElement[] =>
        content ? [this.reference(band, type, content)] : [];
      const usual = make(shown(main, band), 'default');
      /** Pages without a content of their own show the usual one. */
      const special = (kind: string, type: string): XmlElement[] => {
        const own = make(shown(main, `${band}-${kind}`), type);
        return own.length > 0 ? own : usual.map((same) => xml(same.name, { 'w:type': type, 'r:id': same.get('r:id') }));
      };
      return [
        ...usual,
        ...(this.isEvenKnown ? special('left', 'even') : []),
        ...(next ? make(shown(master, band), 'first') : hasFirst ? special('first', 'first') : []),
      ];
    });
    this.references.set(name, found);
    return found;
  }

  /** Headers and footers of earlier sections go on where a section has none of its own: those are ended by empty ones. */
  private endEarlier(own: readonly XmlElement[]): XmlElement[] {
    const has = (band: Band, type: string): boolean =>
      own.some((reference) => reference.name === `w:${band}Reference` && reference.get('w:type') === type);
    return bands.flatMap((band) =>
      ['default', 'even', 'first'].flatMap((type) => {
        const key = `${band} ${type}`;
        if (has(band, type)) this.used.add(key);
        else if (this.used.delete(key)) return [this.reference(band, type)];
        return [];
      }),
    );
  }

  /** How notes are numbered. */
  private noteElements(): XmlElement[] {
    const restarts: Readonly<Record<string, string>> = { page: 'eachPage', chapter: 'eachSect' };
    const { common } = this.story.styles;
    return ['footnote', 'endnote'].flatMap((kind) => {
      const node = common.find(
        (style) => style.name === 'text:notes-configuration' && style.get('text:note-class') === kind,
      );
      if (!node) return [];
      const format = numberFormat(node.get('style:num-format'));
      const start = node.count('text:start-value', 0, 32_767);
      const restart = restarts[node.get('text:start-numbering-at') ?? ''];
      return xml(
        `w:${kind}Pr`,
        {},
        format ? xml('w:numFmt', { 'w:val': format }) : undefined,
        start > 0 ? xml('w:numStart', { 'w:val': start + 1 }) : undefined,
        restart ? xml('w:numRestart', { 'w:val': restart }) : undefined,
      );
    });
  }

  /** The section that ends here. */
  element(): XmlElement {
    const { master } = this;
    const page = this.pageOf(master);
    const layout = this.layoutOf(master);
    const references = master === undefined ? [] : this.referencesOf(master);
    const all = [...references, ...this.endEarlier(references)];
    const following = this.masters.get(master ?? '')?.get('style:next-style-name');
    const hasFirst =
      (following !== undefined && following !== master && this.masters.has(following)) ||
      references.some((reference) => reference.get('w:type') === 'first');
    const band = (name: string): number => {
      const node = layout?.child(`style:${name}-style`)?.child('style:header-footer-properties');
      const has = references.some((reference) => reference.name === `w:${name}Reference`);
      return has ? (twips(node?.get('svg:height') ?? node?.get('fo:min-height')) ?? 0) : 0;
    };
    const [width, height] = [twips(page.get('fo:page-width')) ?? 11_906, twips(page.get('fo:page-height')) ?? 16_838];
    const margin = (side: string): number => Math.max(twips(page.side('fo:margin', side)) ?? 1134, 0);
    const [top, bottom] = [margin('top'), margin('bottom')];
    const columns = this.columns ?? page.child('style:columns');
    const format = numberFormat(page.get('style:num-format'));
    const borders = (['top', 'left', 'bottom', 'right'] as const).flatMap((side) => {
      const line = borderLine(page.side('fo:border', side));
      if (!line?.width) return [];
      const space = Math.min(Math.round(points(page.side('fo:padding', side)) ?? 0), 31);
      return borderElement(`w:${side}`, line, space);
    });
    const kinds = ['w:headerReference', 'w:footerReference'];
    return xml(
      'w:sectPr',
      {},
      all.sort((a, b) => kinds.indexOf(a.name) - kinds.indexOf(b.name)),
      ...this.noteElements(),
      xml('w:type', { 'w:val': this.start }),
      xml('w:pgSz', { 'w:w': width, 'w:h': height, 'w:orient': width > height ? 'landscape' : undefined }),
      xml('w:pgMar', {
        'w:top': top + band('header'),
        'w:right': margin('right'),
        'w:bottom': bottom + band('footer'),
        'w:left': margin('left'),
        'w:header': top,
        'w:footer': bottom,
        'w:gutter': 0,
      }),
      borders.length > 0 ? xml('w:pgBorders', {}, borders) : undefined,
      format || this.firstNumber !== undefined
        ? xml('w:pgNumType', { 'w:fmt': format, 'w:start': this.firstNumber })
        : undefined,
      xml('w:cols', {
        'w:num': columns?.count('fo:column-count', 1, 45),
        'w:space': twips(columns?.get('fo:column-gap')) ?? 0,
        'w:sep': columns?.child('style:column-sep') ? 1 : undefined,
      }),
      hasFirst ? xml('w:titlePg') : undefined,
    );
  }
}
