/*
 * Builds a whole DrawingML theme from one fixed palette and the font that the caller names, which
 * serves headings and body text alike. Each call makes a new tree, and the palette is only read.
 */
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { solidFill } from './surfaces.ts';

/**
 * Keys become element names behind "a:", so their order must stay the sequence that the schema
 * sets for a:clrScheme.
 */
const colors = {
  ...{ dk1: '000000', lt1: 'FFFFFF', dk2: '44546A', lt2: 'E7E6E6', accent1: '4472C4', accent2: 'ED7D31' },
  ...{
    accent3: 'A5A5A5',
    accent4: 'FFC000',
    accent5: '5B9BD5',
    accent6: '70AD47',
    hlink: '0563C1',
    folHlink: '954F72',
  },
};

/** The theme of a file whose format knows none. */
export function themeElement(font: string): XmlElement {
  const fonts = (name: string): XmlElement =>
    xml(name, {}, xml('a:latin', { typeface: font }), xml('a:ea', { typeface: '' }), xml('a:cs', { typeface: '' }));
  // Calls make once per entry, so that the three hold separate elements and not one element three
  // times.
  const three = (make: () => XmlElement): XmlElement[] => [make(), make(), make()];
  // phClr stands for the colour that a shape's own style reference brings along.
  const fill = (): XmlElement => xml('a:solidFill', {}, xml('a:schemeClr', { val: 'phClr' }));
  return xml(
    'a:theme',
    { name: 'Theme' },
    xml(
      'a:themeElements',
      {},
      xml(
        'a:clrScheme',
        { name: 'Colors' },
        Object.entries(colors).map(([name, color]) => xml(`a:${name}`, {}, solidFill(color).children)),
      ),
      xml('a:fontScheme', { name: 'Fonts' }, fonts('a:majorFont'), fonts('a:minorFont')),
      xml(
        'a:fmtScheme',
        { name: 'Formats' },
        xml('a:fillStyleLst', {}, three(fill)),
        xml(
          'a:lnStyleLst',
          {},
          three(() => xml('a:ln', { w: 9525 }, fill())),
        ),
        xml(
          'a:effectStyleLst',
          {},
          three(() => xml('a:effectStyle', {}, xml('a:effectLst'))),
        ),
        xml('a:bgFillStyleLst', {}, three(fill)),
      ),
    ),
  );
}
