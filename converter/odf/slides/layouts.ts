import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import type { Properties } from '../base/StyleSheet.ts';
import { DrawingText } from '../drawing/DrawingText.ts';
import { type ShapeNumbers, ShapeWriter } from '../drawing/ShapeWriter.ts';
import type { DrawingPlace } from '../drawing/surfaces.ts';

export interface Layout {
  readonly type: string;
  readonly name: string;
  /** The classes of its placeholders. */
  readonly classes: readonly string[];
}

/** What new slides can begin with. The last one fits every slide. */
export const layouts: readonly Layout[] = [
  { type: 'title', name: 'Title Slide', classes: ['title', 'subtitle'] },
  { type: 'tx', name: 'Title and Content', classes: ['title', 'outline'] },
  { type: 'titleOnly', name: 'Title Only', classes: ['title'] },
  { type: 'blank', name: 'Blank', classes: [] },
];
const bands = ['date-time', 'footer', 'page-number'];

/** The arrangement that a slide has. */
export function layoutOfPage(page: OdfElement): Layout {
  const classes = new Set(page.children.map((node) => node.get('presentation:class')));
  return layouts.find((layout) => layout.classes.every((one) => classes.has(one)))!;
}

/** The placeholders of a master, as far as a layout has them. The subtitle takes the room of the outline. */
export function placeholdersOf(
  master: OdfElement | undefined,
  place: DrawingPlace,
  layout?: Layout,
  numbers?: ShapeNumbers,
): XmlElement[] {
  const wanted = layout ? layout.classes.map((one) => (one === 'subtitle' ? 'outline' : one)) : ['title', 'outline'];
  // A master can have more places of a kind than its slides know.
  const nodes = [...wanted, ...bands].flatMap(
    (kind) => master?.children.find((node) => node.get('presentation:class') === kind) ?? [],
  );
  const shapes = new ShapeWriter('p', place, undefined, numbers).shapes(nodes);
  if (layout?.classes.includes('subtitle'))
    for (const shape of shapes) {
      const slot = shape.find('p:nvSpPr', 'p:nvPr', 'p:ph');
      if (slot?.get('type') === 'body') slot.set('type', 'subTitle');
    }
  return shapes;
}

/** The looks of titles and of each level of outlines, for text that has none of its own. */
export function masterStyles(name: string, place: DrawingPlace): XmlElement {
  const { styles } = place;
  const text = new DrawingText(place);
  const level = (number: number, style: string, list?: OdfElement): XmlElement => {
    const gather = (kind: string): Properties => styles.gather(styles.chain('presentation', style), kind, 'graphic');
    const letters = gather('text');
    const label = list && { style: list, level: number - 1, hasLabel: true };
    const paragraph = text.properties(`a:lvl${number}pPr`, gather('paragraph'), label, letters);
    paragraph.add(text.letters('a:defRPr', letters));
    return paragraph;
  };
  const outline = `${name}-outline1`;
  const list = styles.properties('presentation', outline, 'graphic').child('text:list-style');
  const levels = [1, 2, 3, 4, 5, 6, 7, 8, 9].filter((one) => styles.style('presentation', `${name}-outline${one}`));
  return xml(
    'p:txStyles',
    {},
    xml('p:titleStyle', {}, level(1, `${name}-title`)),
    xml(
      'p:bodyStyle',
      {},
      levels.map((one) => level(one, `${name}-outline${one}`, list)),
    ),
    xml('p:otherStyle'),
  );
}
