/*
 * Builds the elements by which a word-processing document marks a piece of content as a control,
 * such as a box to tick, a list, a date or a place for text. The functions that are given finished
 * content settle the kind of control and hand both to one common builder. Controls of forms take a
 * longer way: the drawing names its control by an id, the control is looked up in the package, and
 * its runs are made here from its value by the callback.
 */
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { controlsOf } from '../base/formControls.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import type { OdfPackage } from '../base/OdfPackage.ts';

const value = (name: string, val: string | number): XmlElement => xml(name, { 'w:val': val });
const checkedSign = '☒';
const uncheckedSign = '☐';

interface Control {
  readonly name?: string | undefined;
  readonly tag?: string | undefined;
  readonly lock?: string | undefined;
  /** Asks for text, and is none itself. */
  readonly isPrompt: boolean;
}

/**
 * An empty or absent name, tag or lock leaves no element behind. The `kind` element is what tells
 * a list from a box or from plain text, and the content may be runs or whole blocks.
 */
const controlElement = (
  { name, tag, lock, isPrompt }: Control,
  kind: XmlElement,
  content: readonly XmlElement[],
): XmlElement =>
  xml(
    'w:sdt',
    {},
    xml(
      'w:sdtPr',
      {},
      name ? value('w:alias', name) : undefined,
      tag ? value('w:tag', tag) : undefined,
      lock ? value('w:lock', lock) : undefined,
      isPrompt ? xml('w:showingPlcHdr') : undefined,
      kind,
    ),
    xml('w:sdtContent', {}, content),
  );

/**
 * Signs are written as the hexadecimal codes of their letters: ☒ becomes 2612 and ☐ becomes 2610.
 * These two step in where the caller passes undefined.
 */
const boxElement = (isOn: boolean, on = checkedSign, off = uncheckedSign): XmlElement => {
  const sign = (element: string, letter: string): XmlElement =>
    xml(element, { 'w14:val': letter.charCodeAt(0).toString(16).toUpperCase(), 'w14:font': 'MS Gothic' });
  return xml(
    'w14:checkbox',
    {},
    xml('w14:checked', { 'w14:val': isOn ? 1 : 0 }),
    sign('w14:checkedState', on),
    sign('w14:uncheckedState', off),
  );
};

/** A control around text, as newer files have it. */
export function contentControl(node: OdfElement, runs: readonly XmlElement[]): XmlElement {
  const is = (kind: string): boolean => node.get(`loext:${kind}`) === 'true';
  // Text and value stand in for one another, so an item that has just one of them still gets both.
  const items = node.all('loext:list-item').map((item) => {
    const [text, own] = [item.get('loext:display-text'), item.get('loext:value')];
    return xml('w:listItem', { 'w:displayText': text ?? own, 'w:value': own ?? text });
  });
  // Older files name no kind for it.
  const isList = is('dropdown') || items.length > 0;
  const language = node.get('loext:date-rfc-language-tag');
  // The order of these questions matters: a combobox has items as well, and would end as a
  // drop-down list if the items were asked about first. In a date format, Y and D become small but
  // M stays, because a small m means minutes: YYYY-MM-DD gives yyyy-MM-dd.
  const kind = is('checkbox')
    ? boxElement(is('checked'), node.get('loext:checked-state'), node.get('loext:unchecked-state'))
    : is('combobox')
      ? xml('w:comboBox', {}, items)
      : isList
        ? xml('w:dropDownList', {}, items)
        : is('date')
          ? xml(
              'w:date',
              { 'w:fullDate': node.get('loext:current-date') || undefined },
              value(
                'w:dateFormat',
                (node.get('loext:date-format') ?? 'YYYY-MM-DD').replace(/[YD]/g, (one) => one.toLowerCase()),
              ),
              language ? value('w:lid', language) : undefined,
            )
          : is('picture')
            ? xml('w:picture')
            : xml(is('plain-text') ? 'w:text' : 'w:richText');
  const [name, tag, lock] = ['alias', 'tag', 'lock'].map((one) => node.get(`loext:${one}`));
  const about = { name, tag, lock, isPrompt: is('showing-place-holder') };
  return controlElement(about, kind, runs);
}

/** A place that asks for text, or one that has got some: who writes there puts it in the place of what stands there. */
export function askingControl(node: OdfElement, runs: readonly XmlElement[]): XmlElement {
  // A placeholder still waits for its text, so its runs count as a prompt; those of other nodes
  // count as text that somebody has entered.
  const about = { name: node.get('text:description'), isPrompt: node.name === 'text:placeholder' };
  return controlElement(about, xml('w:text'), runs);
}

/** Text that people can read, but not change. */
export const lockedText = (name: string | undefined, blocks: readonly XmlElement[]): XmlElement =>
  controlElement({ name, lock: 'contentLocked', isPrompt: false }, xml('w:richText'), blocks);

/** A list of texts to choose from, of which one is shown. */
export const dropDown = (node: OdfElement, runs: readonly XmlElement[]): XmlElement => {
  const items = node.all('text:label').map((label) => label.get('text:value') ?? '');
  const list = items.map((item) => xml('w:listItem', { 'w:displayText': item, 'w:value': item }));
  return controlElement({ name: node.get('text:name'), isPrompt: false }, xml('w:dropDownList', {}, list), runs);
};

/** A control in a line of text: what it holds can be read and changed there. `run` makes a run of a text. */
export function controlElements(
  drawing: OdfElement,
  pack: OdfPackage,
  run: (text: string) => XmlElement,
): XmlElement[] {
  // A drawing without an id, or with one that the package does not know, gives no elements.
  const control = controlsOf(pack).get(drawing.get('draw:control') ?? '');
  if (!control) return [];
  const label = control.get('form:label') ?? '';
  const name = control.get('form:name');
  // A control without text must still show something: its title, else its name, else three dots.
  // It is then marked as a prompt, so that this is not taken for its value.
  const made = (kind: XmlElement, text: string): XmlElement =>
    controlElement({ name, tag: name, isPrompt: !text }, kind, [run(text || control.get('form:title') || name || '…')]);
  const [, kind] = control.name.split(':');
  switch (kind) {
    case 'checkbox':
    case 'radio': {
      // The current state goes before the one that the form starts with. Check boxes tell it by a
      // word, radio buttons by a selection that is true or false.
      const state = control.get('form:current-state') ?? control.get('form:state');
      const isOn =
        state === 'checked' || (control.get('form:current-selected') ?? control.get('form:selected')) === 'true';
      // The label is a run behind the control, not in it, so that it stays when the box changes.
      return [made(boxElement(isOn), isOn ? checkedSign : uncheckedSign), ...(label ? [run(` ${label}`)] : [])];
    }
    case 'listbox':
    case 'combobox': {
      const options = [...control.all('form:option'), ...control.all('form:item')];
      // Equal names are listed once and empty ones are dropped: A, B, A and an empty one give A,
      // B.
      const names = [...new Set(options.map((option) => option.get('form:label') ?? ''))].filter(Boolean);
      const chosen = options.find(
        (option) => (option.get('form:current-selected') ?? option.get('form:selected')) === 'true',
      );
      // The label of the chosen entry goes first, then the values of the control itself. If
      // nothing is found, the empty text makes the control a prompt.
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
