import { XmlElement, xml } from '../xml/XmlElement.ts';
import { liftExtensions } from './extensions.ts';

// Files tell rules in two languages: the old one, and a newer one in an extension for what the old one has no words for. A
// data bar stands in both, with the same id. Lists know one language: all rules are told in the old one's words first, and
// what is new goes back into an extension when a file is written.

const plainName = (name: string): string => (name === 'x14:fillColor' ? 'color' : name.slice(name.indexOf(':') + 1));

/** The letters of a child, which the old language has in an attribute. */
const lettersOf = (element: XmlElement, name: string): string | undefined => element.child(name)?.text;

/** Tells an element of the newer language in the words of the old one. */
function toOld(element: XmlElement): XmlElement {
  // Formats are told in the old language within the new one.
  if (element.name === 'x14:dxf') return Object.assign(new XmlElement('dxf'), { children: element.children });
  const result = new XmlElement(plainName(element.name));
  result.attributes.push(...element.attributes);
  result.text = element.text;
  for (const child of element.children) {
    if (child.name === 'xm:sqref') result.set('sqref', child.text);
    else if (child.name !== 'xm:f') result.add(toOld(child));
    else if (result.name === 'cfvo') result.set('val', child.text);
    else if (result.name === 'cfRule') result.add(xml('formula', {}, child.text));
    else result.text = child.text;
  }
  return result;
}

/** Whether a bar has looks that the old language has no words for. */
const oldBarAttributes = new Set(['minLength', 'maxLength', 'showValue']);
const oldBarChildren = new Set(['cfvo', 'color']);
const automatic: Readonly<Record<string, string>> = { autoMin: 'min', autoMax: 'max' };
const hasNewLooks = (bar: XmlElement): boolean =>
  bar.attributes.some((name, at) => at % 2 === 0 && !oldBarAttributes.has(name)) ||
  bar.children.some((child) => !oldBarChildren.has(child.name) || automatic[child.get('type') ?? ''] !== undefined);

/** Gives a bar the looks that the extension has for it. */
function joinBars(old: XmlElement, extended: XmlElement): void {
  for (let i = 0; i < extended.attributes.length; i += 2) {
    old.set(extended.attributes[i]!, extended.attributes[i + 1]!);
  }
  const own = old.children.filter((child) => !extended.child(child.name));
  old.children = [...extended.children, ...own];
}

/** Puts the rules and validations of extensions, which are children of the sheet already, among the others. */
export function joinRules(sheet: XmlElement): void {
  const known = new Map<string, XmlElement>();
  for (const formatting of sheet.all('conditionalFormatting')) {
    for (const rule of formatting.children) {
      const id = lettersOf(liftExtensions(rule), 'x14:id')?.trim();
      if (id === undefined) continue;
      rule.set('id', id);
      known.set(id, rule);
    }
  }
  for (const extension of sheet.all('x14:conditionalFormattings')) {
    for (const formatting of extension.children.map(toOld)) {
      const further = formatting.children.filter((rule) => {
        const old = known.get(rule.get('id') ?? '')?.child('dataBar');
        const bar = rule.child('dataBar');
        if (old && bar) joinBars(old, bar);
        return !old;
      });
      for (const rule of further) rule.set('isExt', 1);
      formatting.children = further;
      if (further.length > 0) sheet.add(formatting);
    }
  }
  const validations = sheet.all('x14:dataValidations').flatMap(({ children }) => children.map(toOld));
  if (validations.length > 0) sheet.obtain('dataValidations').children.push(...validations);
  sheet.children = sheet.children.filter(
    ({ name }) => name !== 'x14:conditionalFormattings' && name !== 'x14:dataValidations',
  );
}

const coloursOfBar = ['borderColor', 'negativeFillColor', 'negativeBorderColor', 'axisColor'];

const barColor = 'color of a bar';

/** Tells an element in the newer language. */
function toNew(element: XmlElement): XmlElement {
  if (element.name === 'dxf') return Object.assign(new XmlElement('x14:dxf'), { children: element.children });
  if (element.name === 'formula') return xml('xm:f', {}, element.text);
  const result = new XmlElement(element.name === barColor ? 'x14:fillColor' : `x14:${element.name}`);
  const { attributes } = element;
  for (let i = 0; i < attributes.length; i += 2) {
    const name = attributes[i]!;
    if (name === 'val' && element.name === 'cfvo') result.add(xml('xm:f', {}, attributes[i + 1]!));
    else if (name !== 'isExt') result.set(name, attributes[i + 1]!);
  }
  const isBar = element.name === 'dataBar';
  for (const child of element.children) {
    // The newer language has a name of its own for the colour of a bar.
    const color = isBar && child.name === 'color' ? new XmlElement(barColor) : undefined;
    color?.attributes.push(...child.attributes);
    result.add(toNew(color ?? child));
  }
  // Icons that are chosen one by one make a set of their own.
  if (element.name === 'iconSet' && element.child('cfIcon')) result.set('custom', 1);
  return result;
}

/** Gives each rule of a sheet an id of its own: new ones have none, and copies have that of another rule. */
function idsOf(sheet: number): (own: string | undefined) => string {
  const hex = (value: number, digits: number): string => value.toString(16).toUpperCase().padStart(digits, '0');
  const known = new Set<string>();
  let count = 0;
  return (own) => {
    let id = own;
    while (id === undefined || known.has(id)) id = `{${hex(++count, 8)}-000E-4000-8000-${hex(sheet, 12)}}`;
    known.add(id);
    return id;
  };
}

/** Icons that only the newer language has. */
const newIcons = new Set(['3Stars', '3Triangles', '5Boxes']);
const isNew = (rule: XmlElement): boolean =>
  rule.get('isExt') === '1' || newIcons.has(rule.child('iconSet')?.get('iconSet') ?? '');

/** The way back: leaves the sheet what the old language can say, and gives the rest an element of its own. */
export function spreadRules(sheet: XmlElement, number: number): void {
  const extension = new XmlElement('x14:conditionalFormattings');
  const idOf = idsOf(number);
  const add = (formatting: XmlElement, rule: XmlElement): void => {
    const sqref = xml('xm:sqref', {}, formatting.get('sqref') ?? '');
    extension.add(xml('x14:conditionalFormatting', {}, rule, sqref));
  };
  for (const formatting of sheet.all('conditionalFormatting')) {
    formatting.children = formatting.children.filter((rule) => {
      const id = idOf(rule.get('id'));
      const bar = rule.child('dataBar');
      if (isNew(rule)) {
        rule.set('id', id);
        add(formatting, toNew(rule));
        return false;
      }
      dropAttributes(rule, ['id', 'isExt']);
      if (!bar || !hasNewLooks(bar)) return true;
      const extended = toNew(bar);
      // The colour of the bar itself stays in the old language.
      extended.children = extended.children.filter(({ name }) => name !== 'x14:fillColor');
      add(formatting, xml('x14:cfRule', { type: 'dataBar', id }, extended));
      dropAttributes(
        bar,
        bar.attributes.filter((name, at) => at % 2 === 0 && name !== 'showValue'),
      );
      bar.children = bar.children.filter(({ name }) => !coloursOfBar.includes(name));
      for (const end of bar.all('cfvo')) end.set('type', automatic[end.get('type') ?? ''] ?? end.get('type') ?? 'min');
      rule.add(xml('extLst', {}, xml('ext', { uri: '{B025F937-C7B1-47D3-B67F-A62EFF666E3E}' }, xml('x14:id', {}, id))));
      return true;
    });
  }
  sheet.children = sheet.children.filter(
    (child) => child.name !== 'conditionalFormatting' || child.children.length > 0,
  );
  if (extension.children.length > 0) sheet.add(extension);
}

function dropAttributes(element: XmlElement, names: readonly string[]): void {
  const kept = element.attributes.flatMap((name, at, all) =>
    at % 2 === 0 && !names.includes(name) ? [name, all[at + 1]!] : [],
  );
  element.attributes.splice(0, element.attributes.length, ...kept);
}
