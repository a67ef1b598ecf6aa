import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import type { OdfPackage } from '../base/OdfPackage.ts';

const value = (name: string, val: string | number): XmlElement => xml(name, { 'w:val': val });
const checkedSign = '☒';
const uncheckedSign = '☐';

const known = new WeakMap<OdfPackage, ReadonlyMap<string, OdfElement>>();

/** The controls of all forms, by the names with which drawings show them. */
function controlsOf(pack: OdfPackage): ReadonlyMap<string, OdfElement> {
  const found = known.get(pack);
  if (found) return found;
  const controls = new Map<string, OdfElement>();
  const read = (node: OdfElement): void => {
    for (const child of node.children) {
      for (const id of [child.get('form:id'), child.get('xml:id')]) if (id !== undefined) controls.set(id, child);
      read(child);
    }
  };
  for (const forms of pack.content.descendants('office:forms')) read(forms);
  known.set(pack, controls);
  return controls;
}

/** A control in a line of text: what it holds can be read and changed there. `run` makes a run of a text. */
export function controlElements(
  drawing: OdfElement,
  pack: OdfPackage,
  run: (text: string) => XmlElement,
): XmlElement[] {
  const control = controlsOf(pack).get(drawing.get('draw:control') ?? '');
  if (!control) return [];
  const label = control.get('form:label') ?? '';
  const name = control.get('form:name');
  const made = (kind: XmlElement, text: string): XmlElement =>
    xml(
      'w:sdt',
      {},
      xml(
        'w:sdtPr',
        {},
        name ? [value('w:alias', name), value('w:tag', name)] : undefined,
        text ? undefined : xml('w:showingPlcHdr'),
        kind,
      ),
      xml('w:sdtContent', {}, run(text || control.get('form:title') || name || '…')),
    );
  const [, kind] = control.name.split(':');
  switch (kind) {
    case 'checkbox':
    case 'radio': {
      const state = control.get('form:current-state') ?? control.get('form:state');
      const isOn =
        state === 'checked' || (control.get('form:current-selected') ?? control.get('form:selected')) === 'true';
      const sign = (element: string, letter: string): XmlElement =>
        xml(element, { 'w14:val': letter.charCodeAt(0).toString(16).toUpperCase(), 'w14:font': 'MS Gothic' });
      const box = xml(
        'w14:checkbox',
        {},
        xml('w14:checked', { 'w14:val': isOn ? 1 : 0 }),
        sign('w14:checkedState', checkedSign),
        sign('w14:uncheckedState', uncheckedSign),
      );
      return [made(box, isOn ? checkedSign : uncheckedSign), ...(label ? [run(` ${label}`)] : [])];
    }
    case 'listbox':
    case 'combobox': {
      const options = [...control.all('form:option'), ...control.all('form:item')];
      const names = [...new Set(options.map((option) => option.get('form:label') ?? ''))].filter(Boolean);
      const chosen = options.find(
        (option) => (option.get('form:current-selected') ?? option.get('form:selected')) === 'true',
      );
      const text = chosen?.get('form:label') ?? control.get('form:current-value') ?? control.get('form:value') ?? '';
      const items = names.map((item) => xml('w:listItem', { 'w:displayText': item, 'w:value': item }));
      return [made(xml(kind === 'listbox' ? 'w:dropDownList' : 'w:comboBox', {}, items), text)];
    }
    case 'button':
    case 'fixed-text':
      return label ? [run(label)] : [];
    case 'text':
    case 'textarea':
    case 'formatted-text':
    case 'number':
    case 'date':
    case 'time':
      return [made(xml('w:text'), control.get('form:current-value') ?? control.get('form:value') ?? '')];
    default:
      return [];
  }
}
