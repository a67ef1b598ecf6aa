import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { group, List, placesOf } from '../binary/List.ts';
import { array, Record } from '../binary/Record.ts';
import { emu } from '../drawingml/units.ts';
import { keptElements } from '../package/source.ts';
import { choice, long, onOff } from '../xml/scalars.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';

// How a presentation is shown to those who edit it: guides, the grid, and what drags stop at.

const guide = new Record([
  [0, 'orient', choice({ horz: 0, vert: 1 })],
  [1, 'pos', long],
]);
const guides = new Record(null, [array(0, new List(items, [group('p:guide', 0, guide)], true))]);

const slideView = new Record(
  [
    [0, 'snapToGrid', onOff],
    [1, 'snapToObjects', onOff],
    [2, 'showGuides', onOff],
  ],
  [...placesOf('p:cViewPr'), group('p:guideLst', 0, guides), keptElements(1, 'p:cViewPr')],
);

const otherViews = ['p:outlineViewPr', 'p:notesTextViewPr', 'p:sorterViewPr', 'p:notesViewPr'] as const;

export const viewProperties = new Record(null, [
  ...placesOf('p:normalViewPr'),
  group('p:slideViewPr', 0, new Record(null, [group('p:cSldViewPr', 0, slideView)])),
  ...placesOf(...otherViews),
  group(
    'p:gridSpacing',
    1,
    new Record([
      [0, 'cx', emu],
      [1, 'cy', emu],
    ]),
  ),
  keptElements(2, 'p:normalViewPr', ...otherViews, 'p:extLst'),
]);

// Newer programs keep the guides with the presentation, too, each with a colour. Theirs count.

const findAll = (element: XmlElement, name: string): XmlElement[] =>
  element.children.flatMap((child) => (child.name === name ? [child] : findAll(child, name)));

const newerGuides = (presentation: XmlElement): XmlElement | undefined => {
  const extensions = presentation.child('p:extLst');
  return extensions && findAll(extensions, 'p15:sldGuideLst')[0];
};
const placesIn = (list: XmlElement | undefined): string =>
  (list?.children ?? []).map((one) => `${one.get('orient') ?? 'vert'} ${one.get('pos') ?? 0}`).join();

/** The view with the guides that count. */
export function guidesOfView(view: XmlElement | undefined, presentation: XmlElement): XmlElement | undefined {
  const newer = newerGuides(presentation);
  const slides = view?.child('p:slideViewPr')?.child('p:cSldViewPr');
  if (!newer || !slides || placesIn(newer) === placesIn(slides.child('p:guideLst'))) return view;
  slides.obtain('p:guideLst').children = newer.children.map(
    (one) => new XmlElement('p:guide', { orient: one.get('orient'), pos: one.get('pos') }),
  );
  return view;
}

/** Gives the presentation the guides of its view. Those that stay where they are keep their colour. */
export function giveGuides(presentation: XmlElement, view: XmlElement): void {
  const newer = newerGuides(presentation);
  const own = findAll(view, 'p:guideLst')[0];
  if (!newer || placesIn(newer) === placesIn(own)) return;
  const before = newer.children;
  newer.children = (own?.children ?? []).map((one, index) => {
    const known =
      before.find((other) => placesIn(xml('l', {}, other)) === placesIn(xml('l', {}, one))) ?? before[index];
    const attributes = { id: index + 1, orient: one.get('orient'), pos: one.get('pos') ?? 0, userDrawn: 1 };
    return xml('p15:guide', attributes, known?.child('p15:clr') ?? xml('p15:clr', {}, usualColor()));
  });
}
const usualColor = (): XmlElement => new XmlElement('a:srgbClr', { val: 'A4A3A4' });

/** Files want to know the place and the size of a view. One of which nothing is known is no view. */
export function completeView(view: XmlElement): void {
  const slides = view.child('p:slideViewPr')?.child('p:cSldViewPr');
  if (!slides) view.children = view.children.filter(({ name }) => name !== 'p:slideViewPr');
  if (!slides || slides.child('p:cViewPr')) return;
  const scale = xml('p:scale', {}, new XmlElement('a:sx', { n: 1, d: 1 }), new XmlElement('a:sy', { n: 1, d: 1 }));
  slides.children.unshift(xml('p:cViewPr', {}, scale, new XmlElement('p:origin', { x: 0, y: 0 })));
}
