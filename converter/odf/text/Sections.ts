import { named } from '#pravik/common/base/named.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { borderLine, hexColor, points, twips } from '../base/measures.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import { Properties } from '../base/StyleSheet.ts';
import { drawBandLines } from './bandLines.ts';
import { groundRun, hasGround, putFirst } from './grounds.ts';
import { numberFormat } from './Numbering.ts';
import { defaultStyle, usualStyle } from './namedStyles.ts';
import { paragraphElement } from './order.ts';
import { borderElement, edgeOf, emptyLine } from './paragraphProperties.ts';
import type { Story } from './Story.ts';
import { separatorLine } from './separatorLine.ts';

const emptyProperties = (node: OdfElement | undefined): Properties => new Properties(node ? [node] : []);

/** In twips. Pages that say nothing of it have two centimetres. */
const marginOf = (page: Properties, side: string): number => Math.max(twips(page.side('fo:margin', side)) ?? 1134, 0);
const gutterOf = (page: Properties): number => Math.max(twips(page.get('loext:margin-gutter')) ?? 0, 0);

const bands = ['header', 'footer'] as const;
type Band = (typeof bands)[number];
type Side = 'top' | 'right' | 'bottom' | 'left';

const spacer = (height: number): XmlElement[] => (height < 20 ? [] : [emptyLine(height)]);

/** What stands above or below the pages of a master, if it is shown. */
function shown(master: OdfElement, name: string): OdfElement | undefined {
  // Those of first pages came into the standard late.
  const content = master.child(`style:${name}`) ?? master.child(`loext:${name}`);
  return content?.get('style:display') === 'false' ? undefined : content;
}

/** Whether the height of a header is that of its lines: pictures and tables within them are only as high as they are laid out. */
const hasLinesAlone = (content: OdfElement | undefined): boolean =>
  !content ||
  (content.children.every(({ name }) => name === 'text:p') &&
    [...content.descendants('draw:frame')].every((frame) => frame.get('text:anchor-type') !== 'as-char'));

/** What the first page of a letter has in common with those behind it: where headers and footers begin, and the text between them. */
interface SharedPlaces {
  readonly margins: Record<Side, number>;
  readonly text: Record<Band, number>;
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
  /** Masters whose header is there for what lies behind their pages alone. */
  private readonly bare = new Set<string>();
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

  /** Pages on the left have their margins exchanged. */
  get areMirrored(): boolean {
    return [...this.masters.keys()].some((name) => this.layoutOf(name)?.get('style:page-usage') === 'mirrored');
  }

  /** The master of the pages on the other side, where two masters take turns. */
  private partnerOf(name: string): string | undefined {
    const partner = this.masters.get(name)?.get('style:next-style-name');
    const isPair = partner !== name && this.masters.get(partner ?? '')?.get('style:next-style-name') === name;
    return isPair ? partner : undefined;
  }

  /** The master of the pages that follow the first one, where they have another size or other margins. */
  private get nextForm(): string | undefined {
    const next = this.masters.get(this.master ?? '')?.get('style:next-style-name');
    if (next === undefined || !this.masters.has(next) || this.partnerOf(this.master ?? '')) return undefined;
    const formOf = (name: string | undefined): string => {
      const page = this.pageOf(name);
      const sizes = ['fo:page-width', 'fo:page-height'].map((size) => page.get(size));
      const margins = ['top', 'right', 'bottom', 'left'].map((side) => page.side('fo:margin', side));
      return [...sizes, ...margins].map((length) => twips(length)).join();
    };
    return formOf(next) === formOf(this.master) ? undefined : next;
  }

  /** How the headers or the footers of a master look. */
  private bandOf(master: string | undefined, band: Band): Properties {
    return emptyProperties(
      this.layoutOf(master)?.child(`style:${band}-style`)?.child('style:header-footer-properties'),
    );
  }

  /** The room between a header or a footer and the text of the pages, in twips. */
  private distanceOf(look: Properties, band: Band): number {
    return twips(look.side('fo:margin', band === 'header' ? 'bottom' : 'top')) ?? 0;
  }

  /** The room that a header or a footer takes with its distance from the text, in twips. */
  private heightOfBand(master: string | undefined, band: Band): number {
    const look = this.bandOf(master, band);
    const fixed = twips(look.get('svg:height'));
    if (fixed !== undefined) return fixed;
    const content = shown(this.masters.get(master!)!, band);
    const text = content ? this.heightOf(content) : 0;
    // The least height has the distance in it, into which the text may grow where that is dynamic.
    const distance = look.get('style:dynamic-spacing') === 'true' ? 0 : this.distanceOf(look, band);
    return Math.max(twips(look.get('fo:min-height')) ?? 0, text + distance);
  }

  private marginsOf(master: string | undefined): Record<Side, number> {
    const page = this.pageOf(master);
    const margin = (side: Side): number => marginOf(page, side) + edgeOf(page, side, true);
    return { top: margin('top'), right: margin('right'), bottom: margin('bottom'), left: margin('left') };
  }

  /** How far from the edges of the page its text begins and ends. */
  private textEdges(master: string): Record<Band, number> {
    const { top, bottom } = this.marginsOf(master);
    const room = (band: Band): number => (shown(this.masters.get(master)!, band) ? this.heightOfBand(master, band) : 0);
    return { header: top + room('header'), footer: bottom + room('footer') };
  }

  /**
   * The places in a letter whose first page leaves other room above or below its text than the pages behind it. Pages with more have
   * higher headers and footers.
   */
  private sharedPlaces(name: string): SharedPlaces | undefined {
    const next = this.masters.get(name)?.get('style:next-style-name');
    if (next === undefined || next === name || !this.masters.has(next) || this.partnerOf(name) || this.bare.has(name))
      return undefined;
    const [page, other] = [this.pageOf(name), this.pageOf(next)];
    const [own, others] = [this.marginsOf(name), this.marginsOf(next)];
    const isSameSize = ['fo:page-width', 'fo:page-height'].every(
      (size) => twips(page.get(size)) === twips(other.get(size)),
    );
    if (!isSameSize || own.left !== others.left || own.right !== others.right) return undefined;
    const [first, following] = [this.textEdges(name), this.textEdges(next)];
    // The usual header of the pages behind grows by itself.
    const isOther = own.top !== others.top || own.bottom !== others.bottom || first.header > following.header;
    const least = (band: Band): number => Math.min(first[band], following[band]);
    const text = { header: least('header'), footer: least('footer') };
    const isMeasured = (master: string): boolean =>
      bands.every(
        (band) => this.textEdges(master)[band] === text[band] || hasLinesAlone(shown(this.masters.get(master)!, band)),
      );
    if (!isOther || !isMeasured(name) || !isMeasured(next)) return undefined;
    const [top, bottom] = [Math.min(own.top, others.top), Math.min(own.bottom, others.bottom)];
    return { margins: { ...own, top, bottom }, text };
  }

  /** Fills the header or the footer of a letter up to where the text of its page begins. */
  private fillUp(
    blocks: XmlElement[],
    band: Band,
    master: string,
    { margins }: SharedPlaces,
    textHeight: number,
  ): void {
    const isHeader = band === 'header';
    const room = this.textEdges(master)[band] - (isHeader ? margins.top : margins.bottom);
    const distance = this.distanceOf(this.bandOf(master, band), band);
    const before = isHeader
      ? this.marginsOf(master).top - margins.top
      : Math.min(distance, Math.max(room - textHeight, 0));
    if (blocks.length > 0) blocks.unshift(...spacer(before));
    blocks.push(...spacer(blocks.length > 0 ? room - before - textHeight : room));
  }

  /** The colour of the pages, as six digits. */
  get background(): string | undefined {
    return hexColor(this.pageOf(this.master).get('fo:background-color'));
  }

  /** What stands above footnotes, where that is not the usual line. */
  get separator(): XmlElement | undefined {
    return separatorLine(this.pageOf(this.master).child('style:footnote-sep'), this.width);
  }

  /** The room for lines, in twips. */
  get width(): number {
    const page = this.pageOf(this.master);
    const margins = ['left', 'right'].reduce(
      (sum, side) => sum + marginOf(page, side) + edgeOf(page, side, true),
      gutterOf(page),
    );
    return Math.max((twips(page.get('fo:page-width')) ?? 11_906) - margins, 500);
  }

  /** Begins another section where a paragraph or a table wants pages of another form. */
  enter(node: OdfElement, family: 'paragraph' | 'table', out: XmlElement[]): void {
    const { styles } = this.story;
    const name = node.get(family === 'table' ? 'table:style-name' : 'text:style-name');
    const own = styles.attribute(family, name, 'style:master-page-name');
    const isNamed = own !== undefined && this.masters.has(own);
    const master = isNamed ? own : out.length > 0 ? this.nextForm : undefined;
    if (!master) return;
    const properties = styles.properties(family, name, family);
    const beginsPage = properties.get('fo:break-before') === 'page' || this.story.breakBefore === 'page';
    if (!isNamed && !beginsPage) return;
    const number = isNamed ? Number.parseInt(properties.get('style:page-number') ?? '', 10) : Number.NaN;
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
    } else out.push(emptyLine(20, end));
    this.start = next;
    this.firstNumber = undefined;
  }

  /** What lies behind the pages of a master, if it is more than a colour. */
  private ground(master: string, story: Story): XmlElement | undefined {
    const page = this.pageOf(master);
    const length = (name: string, missing: number): number => points(page.get(name)) ?? missing;
    const isWhole = page.get('draw:background-size') === 'full';
    const margin = (side: string): number => (isWhole ? 0 : marginOf(page, side) / 20);
    const [x, y] = [margin('left'), margin('top')];
    const width = length('fo:page-width', 595.3) - x - margin('right');
    const height = length('fo:page-height', 841.9) - y - margin('bottom');
    return groundRun(page, { x, y, width, height, across: 'page', down: 'page' }, story);
  }

  /** Adds a header or a footer; without a content it is an empty one. */
  private reference(
    band: Band,
    type: string,
    content?: OdfElement,
    master?: string,
    shared?: SharedPlaces,
  ): XmlElement {
    const { document, links } = this.story;
    const isHeader = band === 'header';
    const id = links.add(isHeader ? Types.header : Types.footer, (own) => {
      const story = this.story.beside(own, document.pack.masterStyles);
      const blocks = content ? story.blocks(content.children, this.width) : [];
      let textHeight = content ? this.heightOf(content) : 0;
      if (content) {
        const look = this.bandOf(master, band);
        const height = (twips(look.get('fo:min-height')) ?? 0) - this.distanceOf(look, band);
        textHeight += 20 * drawBandLines(blocks, look, { height: height / 20, textHeight: textHeight / 20 });
      }
      if (shared) this.fillUp(blocks, band, master!, shared, textHeight);
      const ground = isHeader && master !== undefined ? this.ground(master, story) : undefined;
      // A header that nobody sees takes no room.
      if (blocks.length === 0) blocks.push(ground ? emptyLine() : xml('w:p'));
      putFirst(blocks, ground);
      return xml(isHeader ? 'w:hdr' : 'w:ftr', {}, blocks);
    });
    return xml(`w:${band}Reference`, { 'w:type': type, 'r:id': id });
  }

  private isDrawn(band: Band, master: OdfElement): boolean {
    return band === 'header' && hasGround(this.pageOf(master.get('style:name')));
  }

  /** The headers and footers of a kind of page, and those of the first page where it has a kind of its own. */
  private referencesOf(name: string): readonly XmlElement[] {
    const known = this.references.get(name);
    if (known) return known;
    const partner = this.partnerOf(name);
    if (partner) {
      const isLeft = this.layoutOf(name)?.get('style:page-usage') === 'left';
      const sides = (isLeft ? [partner, name] : [name, partner]).map((one) => this.masters.get(one)!);
      const found = bands.flatMap((band) => {
        const isBare = !sides.some((master) => shown(master, band));
        if (isBare && !sides.some((master) => this.isDrawn(band, master))) return [];
        if (isBare) this.bare.add(name);
        return sides.map((master, index) =>
          this.reference(band, index ? 'even' : 'default', shown(master, band), master.get('style:name')),
        );
      });
      this.hasEvenPages = true;
      this.references.set(name, found);
      return found;
    }
    const master = this.masters.get(name)!;
    const following = master.get('style:next-style-name');
    const next = following && following !== name ? this.masters.get(following) : undefined;
    const main = next ?? master;
    const hasFirst = !next && bands.some((band) => shown(main, `${band}-first`));
    if (bands.some((band) => shown(main, `${band}-left`))) this.hasEvenPages = true;
    const found = bands.flatMap((band) => {
      const isBare = !shown(main, band) && !shown(master, band) && this.isDrawn(band, main);
      if (isBare) this.bare.add(name);
      const shared = this.sharedPlaces(name);
      const make = (content: OdfElement | undefined, type: string, of = main): XmlElement[] => {
        const master = of.get('style:name')!;
        const higher = shared && this.textEdges(master)[band] > shared.text[band] ? shared : undefined;
        return content || ((type === 'default' || of !== main) && (higher || this.isDrawn(band, of)))
          ? [this.reference(band, type, content, master, higher)]
          : [];
      };
      const usual = make(shown(main, band), 'default');
      /** Pages without a content of their own show the usual one. */
      const special = (kind: string, type: string): XmlElement[] => {
        const own = make(shown(main, `${band}-${kind}`), type);
        return own.length > 0 ? own : usual.map((same) => xml(same.name, { 'w:type': type, 'r:id': same.get('r:id') }));
      };
      const ofFirst = (): XmlElement[] => {
        if (!next) return hasFirst ? special('first', 'first') : [];
        return make(shown(master, band), 'first', master);
      };
      return [...usual, ...(this.isEvenKnown ? special('left', 'even') : []), ...ofFirst()];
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

  /** About how high the lines of a header are, in twips. */
  private heightOf(content: OdfElement): number {
    const { masterStyles } = this.story.document.pack;
    return content.children.reduce((sum, line) => {
      const size = masterStyles
        .properties('paragraph', line.get('text:style-name') ?? usualStyle(masterStyles), 'text')
        .fontSize();
      return sum + (line.name === 'text:p' ? (size ?? 12) * 23 * (1 + line.all('text:line-break').length) : 0);
    }, 0);
  }

  private get lineNumbers(): XmlElement | undefined {
    const found = this.story.styles.common.find(({ name }) => name === 'text:linenumbering-configuration');
    if (found?.get('text:number-lines') !== 'true') return undefined;
    return xml('w:lnNumType', {
      'w:countBy': found.count('text:increment', 1, 100),
      'w:distance': twips(found.get('text:offset')),
      'w:restart': found.get('text:restart-on-page') === 'true' ? 'newPage' : 'continuous',
    });
  }

  private columnsElement(columns: OdfElement | undefined): XmlElement {
    const count = columns?.count('fo:column-count', 1, 45);
    const own = columns?.all('style:column') ?? [];
    const share = (column: OdfElement): number => Number.parseFloat(column.get('style:rel-width') ?? '') || 0;
    const whole = own.reduce((sum, column) => sum + share(column), 0);
    const isEqual =
      own.length !== count ||
      whole <= 0 ||
      own.every((column) => Math.abs(share(column) - share(own[0]!)) < whole / 500);
    const room = (column: OdfElement | undefined, side: string): number => twips(column?.get(`fo:${side}-indent`)) ?? 0;
    return xml(
      'w:cols',
      {
        'w:num': count,
        'w:space': twips(columns?.get('fo:column-gap')) ?? room(own[0], 'end') + room(own[1], 'start'),
        'w:sep': columns?.child('style:column-sep') ? 1 : undefined,
        'w:equalWidth': isEqual ? undefined : 0,
      },
      isEqual
        ? []
        : own.map((column, index) =>
            xml('w:col', {
              'w:w': Math.round((this.width * share(column)) / whole - room(column, 'start') - room(column, 'end')),
              'w:space': index + 1 < own.length ? room(column, 'end') + room(own[index + 1], 'start') : undefined,
            }),
          ),
    );
  }

  /** How notes are numbered. */
  private noteElements(): XmlElement[] {
    const restarts = named({ page: 'eachPage', chapter: 'eachSect' });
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
    const references = master === undefined ? [] : this.referencesOf(master);
    const all = [...references, ...this.endEarlier(references)];
    const following = this.masters.get(master ?? '')?.get('style:next-style-name');
    const isFollowed =
      !this.partnerOf(master ?? '') && following !== undefined && following !== master && this.masters.has(following);
    const hasFirst = isFollowed || references.some((reference) => reference.get('w:type') === 'first');
    const band = (name: Band): number =>
      (name === 'header' && this.bare.has(master ?? '')) ||
      !references.some((reference) => reference.name === `w:${name}Reference`)
        ? 0
        : this.heightOfBand(master, name);
    const [width, height] = [twips(page.get('fo:page-width')) ?? 11_906, twips(page.get('fo:page-height')) ?? 16_838];
    const shared = this.sharedPlaces(master ?? '');
    const { top, right, bottom, left } = shared?.margins ?? this.marginsOf(master);
    const text = shared?.text ?? { header: top + band('header'), footer: bottom + band('footer') };
    // Behind a first page of another kind, most headers and footers are those of the pages that follow.
    const most = shared?.margins ?? this.marginsOf(isFollowed ? following : master);
    const columns = this.columns ?? page.child('style:columns');
    const format = numberFormat(page.get('style:num-format'));
    const borders = (['top', 'left', 'bottom', 'right'] as const).flatMap((side) => {
      const line = borderLine(page.side('fo:border', side));
      if (!line?.width) return [];
      const space = Math.min(Math.round(points(page.side('fo:padding', side)) ?? 0), 31);
      return borderElement(`w:${side}`, line, space);
    });
    const direction = page.get('style:writing-mode');
    const hasGrid = /^(line|both)$/.test(page.get('style:layout-grid-mode') ?? '');
    const lineGrid = hasGrid
      ? (twips(page.get('style:layout-grid-base-height')) ?? 0) +
        (twips(page.get('style:layout-grid-ruby-height')) ?? 0)
      : 0;
    const kinds = ['w:headerReference', 'w:footerReference'];
    return xml(
      'w:sectPr',
      {},
      all.sort((a, b) => kinds.indexOf(a.name) - kinds.indexOf(b.name)),
      ...this.noteElements(),
      xml('w:type', { 'w:val': this.start }),
      xml('w:pgSz', { 'w:w': width, 'w:h': height, 'w:orient': width > height ? 'landscape' : undefined }),
      xml('w:pgMar', {
        'w:top': text.header,
        'w:right': right,
        'w:bottom': text.footer,
        'w:left': left,
        'w:header': this.bare.has(master ?? '') ? 0 : most.top,
        'w:footer': most.bottom,
        'w:gutter': gutterOf(page),
      }),
      borders.length > 0 ? xml('w:pgBorders', {}, borders) : undefined,
      this.lineNumbers,
      format || this.firstNumber !== undefined
        ? xml('w:pgNumType', { 'w:fmt': format, 'w:start': this.firstNumber })
        : undefined,
      this.columnsElement(columns),
      hasFirst ? xml('w:titlePg') : undefined,
      direction?.startsWith('tb') ? xml('w:textDirection', { 'w:val': 'tbRl' }) : undefined,
      direction?.startsWith('rl') ? xml('w:bidi') : undefined,
      lineGrid ? xml('w:docGrid', { 'w:type': 'lines', 'w:linePitch': lineGrid }) : undefined,
    );
  }
}
