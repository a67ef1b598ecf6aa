import { paperSizes } from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { points } from '../base/measures.ts';
import { OdfElement } from '../base/OdfElement.ts';
import type { OdfPackage } from '../base/OdfPackage.ts';
import { headerElement, heightOfLines } from './headers.ts';

/** The paper by its number, or by its size where it has none. Both are those of an upright sheet. */
function paperOf(width: number, height: number): Readonly<Record<string, string>> {
  const size = [Math.min(width, height), Math.max(width, height)].map((length) => Math.round((length * 254) / 72) / 10);
  const known = Object.entries(paperSizes).find(([, sides]) =>
    sides.every((side, place) => Math.abs(side - size[place]!) < 1),
  );
  return known ? { paperSize: known[0] } : { paperWidth: `${size[0]}mm`, paperHeight: `${size[1]}mm` };
}

interface SheetPages {
  /** What the sheet says about its pages as a whole. */
  readonly fit?: XmlElement | undefined;
  /** Margins, form and scale, headers and footers. */
  readonly elements: readonly (XmlElement | undefined)[];
}

/** The pages of sheets that name none. */
const usualMaster = 'Default';
/** Pages of which the file says nothing. */
const usualPage = new OdfElement('style:page-layout-properties');

function masterOf(table: OdfElement, pack: OdfPackage): string {
  const name = pack.contentStyles.attribute('table', table.get('table:style-name'), 'style:master-page-name') ?? '';
  return pack.masters.has(name) ? name : usualMaster;
}

/** How a sheet is printed, behind the one before it. */
export function sheetPages(pack: OdfPackage, table: OdfElement, before: OdfElement | undefined): SheetPages {
  const name = masterOf(table, pack);
  const master = pack.masters.get(name);
  const layout = pack.pageLayout(name);
  const page = layout?.child('style:page-layout-properties') ?? usualPage;
  const header = master && headerElement(master, pack);
  const inches = (length: number): number => Math.round((Math.max(length, 0) / 72) * 1000) / 1000;
  const margin = (side: string): number => points(page.get(`fo:margin-${side}`) ?? page.get('fo:margin')) ?? 56.7;
  /** Headers and footers stand within the margins here, there beside them. Empty ones take their room, too. */
  const band = (kind: string): number => {
    const own = layout?.child(`style:${kind}-style`)?.child('style:header-footer-properties');
    const words = master?.child(`style:${kind}`);
    const isFilled = header?.children.some((part) => part.name.toLowerCase().endsWith(kind));
    if (words?.get('style:display') === 'false' || !(own || isFilled)) return 0;
    const fixed = points(own?.get('svg:height'));
    if (fixed) return fixed;
    // Those that grow with their words keep their distance from the cells.
    const gap = points(own?.get(kind === 'header' ? 'fo:margin-bottom' : 'fo:margin-top')) ?? 0;
    return Math.max(points(own?.get('fo:min-height')) ?? 0, words ? heightOfLines(words, pack) + gap : 0);
  };
  const [width, height] = [points(page.get('fo:page-width')) || 595, points(page.get('fo:page-height')) || 842];
  const scale = Number.parseInt(page.get('style:scale-to') ?? '', 10);
  const all = page.count('style:scale-to-pages', 0, 32_767);
  const [wide, high] = ['style:scale-to-X', 'style:scale-to-Y'].map((side) => page.count(side, 0, 32_767));
  const isFit = all || wide || high;
  const printed = (page.get('style:print') ?? '').split(' ');
  const centered = page.get('style:table-centering') ?? 'none';
  const options = {
    horizontalCentered: ['both', 'horizontal'].includes(centered) ? 1 : undefined,
    verticalCentered: ['both', 'vertical'].includes(centered) ? 1 : undefined,
    headings: printed.includes('headers') ? 1 : undefined,
    gridLines: printed.includes('grid') ? 1 : undefined,
  };
  // Sheets on pages of the same kind count on; others begin with page 1, unless they say "continue".
  const isSame = before !== undefined && masterOf(before, pack) === name;
  const first = isSame ? 0 : Number.parseInt(page.get('style:first-page-number') ?? '1', 10);
  return {
    fit: isFit ? xml('pageSetUpPr', { fitToPage: 1 }) : undefined,
    elements: [
      Object.values(options).some(Boolean) ? xml('printOptions', options) : undefined,
      xml('pageMargins', {
        ...{ left: inches(margin('left')), right: inches(margin('right')) },
        ...{ top: inches(margin('top') + band('header')), bottom: inches(margin('bottom') + band('footer')) },
        ...{ header: inches(margin('top')), footer: inches(margin('bottom')) },
      }),
      xml('pageSetup', {
        ...paperOf(width, height),
        scale: scale >= 10 && scale <= 400 ? scale : undefined,
        firstPageNumber: first > 0 ? first : undefined,
        // A number of pages for all is one side's, the other takes what it needs.
        fitToWidth: isFit ? (all ? 1 : wide) : undefined,
        fitToHeight: isFit ? all || high : undefined,
        pageOrder: page.get('style:print-page-order') === 'ltr' ? 'overThenDown' : undefined,
        orientation: width > height ? 'landscape' : 'portrait',
        useFirstPageNumber: first > 0 ? 1 : undefined,
      }),
      header,
    ],
  };
}
