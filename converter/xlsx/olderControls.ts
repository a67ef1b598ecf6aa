import { colorOf, isOff, solidFill } from '../docx/vmlFill.ts';
import { lineBreak } from '../xml/olderMarkup.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';
import { behaviourOf, numberOf, olderPlace } from './legacyDrawing.ts';

// Form controls as older programs, and many libraries, write them: in the older drawing language alone. Their texts may stand
// there, too, where all the rest is told elsewhere.

/** What the older language calls the kinds of controls, where that is another name. */
export const olderKinds: Readonly<Record<string, string | undefined>> = { CheckBox: 'Checkbox', EditBox: 'Edit' };

const kinds = new Map(
  ['Button', 'CheckBox', 'Drop', 'GBox', 'Label', 'List', 'Radio', 'Scroll', 'Spin'].map((kind) => [
    olderKinds[kind] ?? kind,
    kind,
  ]),
);

/** What a control says as a text or a number: the names there and here. */
const values: Readonly<Record<string, string>> = {
  ...{ FmlaMacro: 'macro', FmlaLink: 'fmlaLink', FmlaRange: 'fmlaRange', FmlaGroup: 'fmlaGroup' },
  ...{ Val: 'val', Min: 'min', Max: 'max', Inc: 'inc', Page: 'page', Dx: 'dx', WidthMin: 'widthMin' },
  ...{ Sel: 'sel', MultiSel: 'multiSel', DropLines: 'dropLines' },
};
const choices: Readonly<Record<string, string>> = { DropStyle: 'dropStyle' };
const flags: Readonly<Record<string, string>> = {
  ...{ FirstButton: 'firstButton', Horiz: 'horiz', NoThreeD: 'noThreeD', NoThreeD2: 'noThreeD2', Colored: 'colored' },
  ...{ Disabled: 'disabled', PrintObject: 'print', Locked: 'locked', LockText: 'lockText', DefaultSize: 'defaultSize' },
  ...{ AutoFill: 'autoFill', AutoLine: 'autoLine', AutoPict: 'autoPict' },
};
const states = [undefined, 'Checked', 'Mixed'];
export const olderSelections: Readonly<Record<string, string | undefined>> = { Multi: 'multi', Extend: 'extended' };

/** How the text of a control lies in it is mostly told here alone, whatever else stands elsewhere. */
export function addAlignment(control: XmlElement, shape: XmlElement): void {
  for (const way of ['HAlign', 'VAlign']) {
    const text = shape.find('x:ClientData', `x:Text${way}`)?.text.trim();
    if (text && control.get(`text${way}`) === undefined) control.set(`text${way}`, text.toLowerCase());
  }
}

/** The control that a shape is, in one element with all that is known of it; nothing for other shapes. */
export function olderControl(shape: XmlElement): XmlElement | undefined {
  const data = shape.child('x:ClientData');
  const kind = kinds.get(data?.get('ObjectType') ?? '');
  const place = kind ? olderPlace(shape) : [];
  // Filters, and lists of what can be entered, have buttons of their own.
  if (!data || place.length === 0 || data.child('x:UIObj')) return undefined;
  const name = shape.get('o:spid') && shape.get('id')?.replaceAll('_x0020_', ' ');
  const control = new XmlElement('control', { name, objectType: kind });
  const take = (names: Readonly<Record<string, string>>, read: (text: string) => string | number): void => {
    for (const [own, attribute] of Object.entries(names)) {
      const text = data.child(`x:${own}`)?.text;
      if (text !== undefined) control.set(attribute, read(text.trim()));
    }
  };
  take(values, (text) => text);
  take(choices, (text) => text.toLowerCase());
  addAlignment(control, shape);
  // One that is told without a value is set.
  take(flags, (text) => (/^f/i.test(text) ? 0 : 1));
  const checked = states[Number(data.child('x:Checked')?.text ?? 0)];
  if (checked) control.set('checked', checked);
  const selection = olderSelections[data.child('x:SelType')?.text ?? ''];
  if (selection) control.set('seltype', selection);
  control.add(xml('anchor', { editAs: behaviourOf(shape) }, place));
  control.add(olderLooks(shape));
  return control;
}

/** What is seen of a control besides its own signs: its ground and its text. */
export function olderLooks(shape: XmlElement): XmlElement {
  const color = isOff(shape.get('filled')) ? undefined : /^#\S+/.exec(shape.get('fillcolor') ?? '')?.[0];
  const fill = color ? solidFill(colorOf(color, 'FFFFFF')) : new XmlElement('a:noFill');
  const about = new XmlElement('xdr:cNvPr', { id: numberOf(shape), name: '' });
  const drawn = xml(
    'xdr:sp',
    {},
    xml('xdr:nvSpPr', {}, about, new XmlElement('xdr:cNvSpPr')),
    xml('xdr:spPr', {}, xml('a:prstGeom', { prst: 'rect' }), fill),
    [olderText(shape)],
  );
  return xml('shape', {}, drawn);
}

// The text of a shape stands in elements of HTML

interface Look {
  readonly attributes: Readonly<Record<string, string | number>>;
  readonly color?: string;
  readonly font?: string;
}

const marks: Readonly<Record<string, Readonly<Record<string, string>> | undefined>> = {
  b: { b: '1' },
  i: { i: '1' },
  u: { u: 'sng' },
  s: { strike: 'sngStrike' },
};

function lookOf(element: XmlElement, { attributes, ...rest }: Look): Look {
  const [size, color, font] = ['size', 'color', 'face'].map((name) => element.get(name));
  return {
    ...rest,
    // Twentieths of a point, and hundredths.
    attributes: { ...attributes, ...marks[element.name], ...(Number(size) > 0 && { sz: Number(size) * 5 }) },
    ...(color && color !== 'auto' && { color: colorOf(color, '000000') }),
    ...(font && { font }),
  };
}

function runsIn(element: XmlElement, outer: Look): XmlElement[] {
  const look = lookOf(element, outer);
  if (element.children.length > 0) return element.children.flatMap((child) => runsIn(child, look));
  const { attributes, color, font } = look;
  // Long lines are broken in the file, and go on after some blanks.
  const lines = element.text.replace(/\r?\n +/g, ' ').split(new RegExp(`[\n${lineBreak}]`));
  return lines.flatMap((line, place) => {
    const format = xml(
      'a:rPr',
      attributes,
      color ? solidFill(color) : [],
      font ? xml('a:latin', { typeface: font }) : [],
    );
    const run = line ? [xml('a:r', {}, format, xml('a:t', {}, line))] : [];
    return place > 0 ? [new XmlElement('a:br'), ...run] : run;
  });
}

const alignments: Readonly<Record<string, string | undefined>> = { center: 'ctr', right: 'r', justify: 'just' };
const anchors: Readonly<Record<string, string | undefined>> = { Center: 'ctr', Bottom: 'b' };

/** The text of a shape as drawings have it; nothing for a shape without. */
export function olderText(shape: XmlElement): XmlElement | undefined {
  const paragraphs = (shape.child('v:textbox')?.all('div') ?? []).map((line) => {
    const align = /text-align:\s*(\w+)/.exec(line.get('style') ?? '')?.[1];
    return xml('a:p', {}, xml('a:pPr', { algn: alignments[align ?? ''] }), runsIn(line, { attributes: {} }));
  });
  if (!paragraphs.some((paragraph) => paragraph.child('a:r'))) return undefined;
  const anchor = anchors[shape.find('x:ClientData', 'x:TextVAlign')?.text ?? ''];
  const room = { vertOverflow: 'clip', lIns: 27_432, tIns: 18_288, rIns: 27_432, bIns: 18_288 };
  return xml('xdr:txBody', {}, xml('a:bodyPr', { ...room, anchor }), new XmlElement('a:lstStyle'), paragraphs);
}

const nameOfAlignment = new Map(Object.entries(alignments).map(([name, algn]) => [algn, name]));

/** The way back: a text of drawings in the lines that the older language has for it. */
export function olderLines(text: XmlElement | undefined): XmlElement[] {
  const lines = text?.all('a:p').map((paragraph) => {
    const align = nameOfAlignment.get(paragraph.child('a:pPr')?.get('algn')) ?? 'left';
    const parts = paragraph.children.flatMap((part) => {
      if (part.name === 'a:br') return xml('font', {}, lineBreak);
      return part.name === 'a:r' ? fontOf(part) : [];
    });
    return xml('div', { style: `text-align:${align}` }, parts);
  });
  return lines?.length ? lines : [new XmlElement('div')];
}

function fontOf(run: XmlElement): XmlElement {
  const format = run.child('a:rPr');
  const size = Number(format?.get('sz'));
  const color = format?.find('a:solidFill', 'a:srgbClr')?.get('val');
  const around = Object.entries(marks).flatMap(([name, look]) =>
    Object.entries(look!).every(([attribute, value]) => format?.get(attribute) === value) ? name : [],
  );
  const letters = run.child('a:t')?.text ?? '';
  const [first, ...others] = around.reverse();
  const marked = first && others.reduce((inner, name) => xml(name, {}, inner), xml(first, {}, letters));
  const look = { face: format?.child('a:latin')?.get('typeface'), size: size ? size / 5 : undefined };
  return xml('font', { ...look, color: color ? `#${color}` : 'auto' }, marked || letters);
}
