import { XmlElement, xml } from '../xml/XmlElement.ts';
import { linearEquation } from './linearEquation.ts';

/** What holds the text of slides, sheets and diagrams as a whole. */
const holders: readonly string[] = ['p:sp', 'p:graphicFrame', 'xdr:sp', 'dsp:sp', 'dgm:t'];

/** Equations amid text are told from those that stand alone in their paragraphs. */
function joinText(paragraph: XmlElement): void {
  const isLetters = ({ name, children }: XmlElement): boolean =>
    name === 'a14:m' || name === 'a:fld' || (name === 'a:r' && children.some(({ text }) => text !== ''));
  if (paragraph.children.filter(isLetters).length < 2) return;
  for (const equation of paragraph.all('a14:m')) {
    const whole = equation.child('m:oMathPara');
    if (whole && !whole.child('m:oMathParaPr')) equation.children = whole.children;
  }
}

const hasEquation = (element: XmlElement): boolean => element.name === 'a14:m' || element.children.some(hasEquation);

const paragraphsOf = (element: XmlElement): XmlElement[] =>
  element.name === 'a:p' ? [element] : element.children.flatMap(paragraphsOf);

/** Finishes the equations in drawings. Programs that know none there show such a shape or table with them in one line. */
export function finishEquations(root: XmlElement): void {
  const plain = (element: XmlElement): XmlElement => {
    if (element.name === 'a14:m')
      return xml('a:r', {}, new XmlElement('a:rPr'), xml('a:t', {}, linearEquation(element)));
    const copy = xml(element.name, {}, element.text, element.children.map(plain));
    copy.attributes.push(...element.attributes);
    return copy;
  };
  root.children = root.children.map((child) => {
    if (!holders.includes(child.name)) {
      finishEquations(child);
      return child;
    }
    if (!hasEquation(child)) return child;
    for (const paragraph of paragraphsOf(child)) joinText(paragraph);
    const choice = xml('mc:Choice', { Requires: 'a14' }, child);
    return xml('mc:AlternateContent', {}, choice, xml('mc:Fallback', {}, plain(child)));
  });
}
