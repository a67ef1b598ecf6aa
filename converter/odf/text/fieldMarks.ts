/*
 * Reads the parameters of a marked field and returns its instruction, with form data if it is one
 * of three form fields.
 */
import { formFieldElement } from '../../rtf/formFields.ts';
import type { XmlElement } from '../../xml/XmlElement.ts';
import type { OdfElement } from '../base/OdfElement.ts';

const formFields = ['FORMTEXT', 'FORMCHECKBOX', 'FORMDROPDOWN'];

/** A field that came from a file of another kind: marks in the text, with parameters that say what it is. */
export function markedField(node: OdfElement): { instruction: string; data: XmlElement | undefined } | undefined {
  // The last part of a dotted type counts: a.b.FORMTEXT gives FORMTEXT.
  const [type = ''] = node.get('field:type')?.split('.').slice(-1) ?? [];
  const values = (name: string): string[] =>
    node.all('field:param').flatMap((one) => (one.get('field:name') === name ? [one.get('field:value') ?? ''] : []));
  // The place in the list is also the number written as `fftype`, so the order must stay.
  const fftype = formFields.indexOf(type);
  if (fftype < 0) {
    // Other fields bring their whole code along; a blank one gives no field.
    const [instruction = ''] = values('vnd.oasis.opendocument.field.code');
    return instruction.trim() ? { instruction: instruction.trim(), data: undefined } : undefined;
  }
  const [chosen] = values('Dropdown_Selected');
  // The result is 1 or 0 for a box, else the index of the chosen entry, 0 without one.
  const ffres = fftype === 1 ? Number(values('Checkbox_Checked')[0] === 'true') : Number(chosen || 0);
  const texts = { ffname: node.get('text:name') ?? '', ffhelptext: values('Description')[0] ?? '' };
  return {
    instruction: type,
    data: formFieldElement({ words: { fftype, ffres }, texts, entries: values('Dropdown_ListEntry') }),
  };
}
