import { named } from '#pravik/common/base/named.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import { referenceToA1 } from './formulas.ts';

const kinds: Readonly<Record<string, string>> = named({
  ...{ 'form:button': 'Button', 'form:checkbox': 'CheckBox', 'form:radio': 'Radio', 'form:fixed-text': 'Label' },
  ...{ 'form:frame': 'GBox', 'form:listbox': 'List', 'form:combobox': 'Drop', 'form:value-range': 'Scroll' },
});
const states: Readonly<Record<string, string>> = named({ checked: 'Checked', unknown: 'Mixed' });

const isOn = (node: OdfElement, name: string): boolean =>
  (node.get(`form:current-${name}`) ?? node.get(`form:${name}`)) === 'true';

/** What people press, tick and choose from on a sheet; nothing for what sheets don't have there. */
export function controlRecord(control: OdfElement, ends: readonly XmlElement[]): XmlElement | undefined {
  let objectType = kinds[control.name];
  if (!objectType) return undefined;
  const get = (name: string): string | undefined => control.get(`form:${name}`);
  if (/SpinButton/.test(get('control-implementation') ?? '')) objectType = 'Spin';
  if (objectType === 'List' && get('dropdown') === 'true') objectType = 'Drop';
  const reference = (name: string): string | undefined => {
    const range = get(name);
    return range ? referenceToA1(range) : undefined;
  };
  const options = [...control.all('form:option'), ...control.all('form:item')];
  const chosen = options.findIndex((option) => isOn(option, 'selected'));
  const isList = objectType === 'List' || objectType === 'Drop';
  const isRange = objectType === 'Scroll' || objectType === 'Spin';
  const state = states[get('current-state') ?? get('state') ?? ''];
  const values = {
    objectType,
    checked: state ?? (isOn(control, 'selected') ? 'Checked' : undefined),
    fmlaLink: reference('linked-cell'),
    fmlaRange: reference('source-cell-range'),
    dropStyle: objectType === 'Drop' ? 'combo' : undefined,
    dropLines: objectType === 'Drop' ? (get('size') ?? 8) : undefined,
    sel: isList && chosen >= 0 ? chosen + 1 : undefined,
    ...(isRange && {
      val: get('current-value') ?? get('value') ?? 0,
      min: get('min-value') ?? 0,
      max: get('max-value') ?? 100,
      inc: get('step-size') ?? 1,
      page: get('page-step-size') ?? 10,
      horiz: get('orientation') === 'vertical' ? undefined : 1,
    }),
    noThreeD: 1,
  };
  const label = get('label') ?? '';
  const run = xml('a:r', {}, xml('a:rPr', { sz: 1000 }), xml('a:t', {}, label));
  const text = xml('xdr:txBody', {}, xml('a:bodyPr', { anchor: 'ctr' }), xml('a:lstStyle'), xml('a:p', {}, run));
  const entries = options.flatMap((option) => {
    const val = option.get('form:label');
    return val === undefined ? [] : xml('x14:item', { val });
  });
  return xml(
    'control',
    { name: get('name') ?? objectType, ...values },
    xml('anchor', { editAs: 'twoCell' }, ends),
    isList && !values.fmlaRange && entries.length > 0 ? xml('x14:itemLst', {}, entries) : undefined,
    label ? xml('shape', {}, xml('xdr:sp', {}, xml('xdr:spPr'), text)) : undefined,
  );
}
