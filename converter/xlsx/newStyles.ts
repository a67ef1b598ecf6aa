import { namedDates } from '#pravik/common/numbers/standardFormats.ts';
import { ElementPool } from '../xml/ElementPool.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';

/** The numbers before it belong to formats that every program knows. */
const ownFormats = 164;

/** The looks of cells in a workbook that is made of something else: each is there once. */
export class NewStyles {
  protected readonly fonts = new ElementPool();
  protected readonly fills = new ElementPool();
  protected readonly borders = new ElementPool();
  protected readonly looks = new ElementPool();
  /** What conditions change. */
  protected readonly differences = new ElementPool();
  private readonly formats = new Map<string, number>();

  constructor() {
    for (const patternType of ['none', 'gray125']) this.fills.add(xml('fill', {}, xml('patternFill', { patternType })));
  }

  protected formatOf(format: string): number {
    if (format === 'General') return 0;
    // Each reader sees these in his own way.
    const usual = namedDates.get(format);
    if (usual !== undefined) return usual;
    const known = this.formats.get(format) ?? ownFormats + this.formats.size;
    this.formats.set(format, known);
    return known;
  }

  toXml(): XmlElement {
    const formats = [...this.formats].map(([formatCode, numFmtId]) => xml('numFmt', { numFmtId, formatCode }));
    return xml(
      'styleSheet',
      {},
      formats.length > 0 ? xml('numFmts', { count: formats.length }, formats) : undefined,
      this.fonts.list('fonts'),
      this.fills.list('fills'),
      this.borders.list('borders'),
      xml('cellStyleXfs', { count: 1 }, xml('xf', { numFmtId: 0, fontId: 0, fillId: 0, borderId: 0 })),
      this.looks.list('cellXfs'),
      xml('cellStyles', { count: 1 }, xml('cellStyle', { name: 'Normal', xfId: 0, builtinId: 0 })),
      this.differences.elements.length > 0 ? this.differences.list('dxfs') : undefined,
    );
  }
}
