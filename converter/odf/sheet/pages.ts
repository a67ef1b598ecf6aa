import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { points } from '../base/measures.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import type { OdfPackage } from '../base/OdfPackage.ts';

/** How a sheet is printed: its margins, and the form and scale of its pages. */
export function pageElements(pack: OdfPackage, table: OdfElement): XmlElement[] {
  const master = pack.contentStyles.attribute('table', table.get('table:style-name'), 'style:master-page-name');
  const page = pack.pageLayout(master)?.child('style:page-layout-properties');
  if (!page) return [];
  const inches = (side: string): number => {
    const length = points(page.get(`fo:margin-${side}`) ?? page.get('fo:margin')) ?? 56.7;
    return Math.round((Math.max(length, 0) / 72) * 1000) / 1000;
  };
  const [width, height] = [points(page.get('fo:page-width')) ?? 595, points(page.get('fo:page-height')) ?? 842];
  const scale = Number.parseInt(page.get('style:scale-to') ?? '', 10);
  const isLetter = Math.abs(Math.min(width, height) - 612) < 2 && Math.abs(Math.max(width, height) - 792) < 2;
  return [
    xml('pageMargins', {
      ...{ left: inches('left'), right: inches('right'), top: inches('top'), bottom: inches('bottom') },
      ...{ header: inches('top'), footer: inches('bottom') },
    }),
    xml('pageSetup', {
      paperSize: isLetter ? 1 : 9,
      scale: scale >= 10 && scale <= 400 ? scale : undefined,
      orientation: width > height ? 'landscape' : 'portrait',
    }),
  ];
}
