import type { Field } from '../../binary/List.ts';
import { elementToText, XmlElement, xml } from '../../xml/XmlElement.ts';
import { readKeptXml } from '../../xml/XmlTreeReader.ts';

// Smart tags and custom XML stand around text without a meaning of their own here: what they hold stands in their place. Its
// formatting remembers them, so that they go along however the text is parted, and stand around it in the file again.

/** Where an element remembers what stood around it. */
const formattingOf: Readonly<Record<string, string>> = {
  'w:r': 'w:rPr',
  'w:p': 'w:pPr',
  'w:tbl': 'w:tblPr',
  'w:tr': 'w:trPr',
  'w:tc': 'w:tcPr',
};
/** What stands within these remembers in their place. */
const holders = /^w:(hyperlink|ins|del|moveTo|moveFrom|fldSimple|sdt|sdtContent|smartTag|customXml|dir|bdo)$/;
/** Marks between two parts of what stood together belong to that. */
const isMark = ({ name }: XmlElement): boolean => /^w:(\w+(Start|End)|proofErr)$/.test(name);
/** Nobody puts text into so many of them; each letter would have to remember them all. */
const mostAround = 8;
/** Tells two neighbours of one kind apart. */
const place = 'place';

/** Says to a part of what an element holds that it stands there. */
export function remember(part: XmlElement, around: XmlElement): void {
  const name = formattingOf[part.name];
  if (!name) {
    if (holders.test(part.name)) for (const inner of part.children) remember(inner, around);
    return;
  }
  let formatting = part.children.find((child) => child.name === name);
  if (!formatting) part.children.unshift((formatting = new XmlElement(name)));
  formatting.around ??= [];
  if (formatting.around.length < mostAround) formatting.around.push(around);
}

/** An element without its text, as that remembers it. */
export function shellOf(from: XmlElement, at: number): XmlElement {
  const shell = xml(
    from.name,
    { [place]: at },
    from.children.filter(({ name }) => name === `${from.name}Pr`),
  );
  shell.attributes.push(...from.attributes);
  return shell;
}

/** What formatting remembers. */
export const aroundIt = (item: number): Field => ({
  items: [item],
  encode({ memory }, framing, { around }) {
    if (around) framing.text(memory, item, elementToText(xml('around', {}, around)));
  },
  decode({ stream }, _item, length, into) {
    into.around = readKeptXml(stream.GetString2LE(length))?.children;
  },
});

function aroundAt({ name, children }: XmlElement, depth: number): XmlElement | undefined {
  const formatting = formattingOf[name];
  return formatting ? children.find((child) => child.name === formatting)?.around?.[depth] : undefined;
}

/** Formatting that said nothing else is needed by tables alone. */
function dropEmptyFormatting(element: XmlElement): void {
  const name = formattingOf[element.name];
  if (!name || name === 'w:tblPr') return;
  element.children = element.children.filter(
    (child) => child.name !== name || child.children.length > 0 || child.attributes.length > 0,
  );
}

/** Whether what follows an element may stand in one with it. */
export const mayGoOn = (element: XmlElement): boolean => aroundAt(element, 0) !== undefined || isMark(element);

/** Puts what elements remember around them again, once for neighbours that stood together. */
export function putAround(elements: XmlElement[], depth = 0): XmlElement[] {
  if (!elements.some((element) => aroundAt(element, depth))) return elements;
  const result: XmlElement[] = [];
  let open: { key: string; shell: XmlElement; held: XmlElement[] } | undefined;
  let marks: XmlElement[] = [];
  const close = (): void => {
    if (open) {
      const { shell, held } = open;
      const { attributes, name, children } = shell;
      const element = xml(name, {}, children, putAround(held, depth + 1));
      if (depth === 0) for (const one of held) dropEmptyFormatting(one);
      const at = attributes.indexOf(place);
      element.attributes.push(...attributes.filter((_, index) => index !== at && index !== at + 1));
      result.push(element);
    }
    for (const mark of marks) result.push(mark);
    open = undefined;
    marks = [];
  };
  for (const element of elements) {
    const shell = aroundAt(element, depth);
    const key = shell ? elementToText(shell) : '';
    if (open && shell && key === open.key) {
      open.held.push(...marks, element);
      marks = [];
    } else if (open && !shell && isMark(element)) marks.push(element);
    else {
      close();
      if (shell) open = { key, shell, held: [element] };
      else result.push(element);
    }
  }
  close();
  return result;
}
