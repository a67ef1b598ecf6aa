import { XmlElement, xml } from '../xml/XmlElement.ts';

/** What holds the text of slides and of diagrams as a whole. */
const holders: readonly string[] = ['p:sp', 'p:graphicFrame', 'dsp:sp', 'dgm:t'];

const hasEquation = (element: XmlElement): boolean => element.name === 'a14:m' || element.children.some(hasEquation);

/** Programs that know no equations in drawings show such a shape or table with the letters alone. */
export function offerPlainText(root: XmlElement): void {
  const lettersOf = (element: XmlElement): string => element.text + element.children.map(lettersOf).join('');
  const plain = (element: XmlElement): XmlElement => {
    if (element.name === 'a14:m') return xml('a:r', {}, new XmlElement('a:rPr'), xml('a:t', {}, lettersOf(element)));
    const copy = xml(element.name, {}, element.text, element.children.map(plain));
    copy.attributes.push(...element.attributes);
    return copy;
  };
  root.children = root.children.map((child) => {
    if (!holders.includes(child.name)) {
      offerPlainText(child);
      return child;
    }
    if (!hasEquation(child)) return child;
    const choice = xml('mc:Choice', { Requires: 'a14' }, child);
    return xml('mc:AlternateContent', {}, choice, xml('mc:Fallback', {}, plain(child)));
  });
}
