import type { PrintField } from '#pravik/common/base/codes/printCommands.ts';
import { type PdfFile, pdfName, pdfText, type Reference } from './PdfFile.ts';

/** A field on a page: its own object, its place, and how it looks. */
export interface Widget {
  readonly field: PrintField;
  readonly reference: Reference;
  readonly box: string;
  /** What it shows as it is; a box has another look for when it is pressed. */
  readonly look: Reference;
  readonly otherLook?: Reference | undefined;
}

const required = 1 << 1;
const multiLine = 1 << 12;
const comb = 1 << 24;
const staysOn = 1 << 14;
const radio = 1 << 15;
const combo = 1 << 17;
const open = 1 << 18;

const isButton = ({ kind }: PrintField): boolean => kind === 'box' || kind === 'radio';
/** "Off" is what no box is called that is ticked. */
const stateOf = ({ value }: PrintField): string => pdfName(value === 'Off' ? 'Off_' : value || 'On');

function look({ field, look: shown, otherLook }: Widget): string {
  if (!isButton(field)) return `/AP<</N ${shown}>>`;
  const [on, off] = field.isOn ? [shown, otherLook] : [otherLook, shown];
  const state = stateOf(field);
  return `/AS${field.isOn ? state : '/Off'}/AP<</N<<${state} ${on}/Off ${off}>>>>`;
}

/** What the widgets of one field have in common. */
function commonEntries(fields: readonly PrintField[]): string {
  const field = fields.find(({ isOn }) => isOn) ?? fields[0]!;
  const flags = field.isRequired ? required : 0;
  const text = pdfText(field.value);
  const letters = `/DA(/Helv ${field.fontSize} Tf ${field.color.map((part) => (part / 255).toFixed(3)).join(' ')} rg)${field.place ? `/Q ${field.place}` : ''}`;
  switch (field.kind) {
    case 'text': {
      const cells = field.isComb && field.maxLength ? comb : 0;
      const most = field.maxLength ? `/MaxLen ${field.maxLength}` : '';
      return `/FT/Tx/Ff ${flags | cells | (field.isMultiLine && !cells ? multiLine : 0)}${most}/V${text}${letters}`;
    }
    case 'choice':
      return `/FT/Ch/Ff ${flags | combo | (field.isOpen ? open : 0)}/Opt[${field.options?.map(pdfText).join('') ?? ''}]/V${text}${letters}`;
    default:
      return `/FT/Btn/Ff ${flags | (field.kind === 'radio' ? radio | staysOn : 0)}/V${field.isOn ? stateOf(field) : '/Off'}`;
  }
}

/** Writes the fields of all pages, and gives the catalogue's entry for them. */
export function writeFields(file: PdfFile, widgets: readonly Widget[]): string {
  if (widgets.length === 0) return '';
  const groups = new Map<string, Widget[]>();
  for (const widget of widgets) {
    const { kind, name } = widget.field;
    // Without a name, each stands for itself.
    const key = name ? `${kind} ${name}` : widget.reference;
    groups.set(key, [...(groups.get(key) ?? []), widget]);
  }
  const names = new Set<string>();
  const nameFor = (wanted: string): string => {
    // A dot parts the names of fields within fields.
    const plain = wanted.replaceAll('.', '_') || 'Field';
    let name = plain;
    for (let count = 2; names.has(name); count++) name = `${plain} ${count}`;
    names.add(name);
    return name;
  };
  const fields = [...groups.values()].map((group) => {
    const { field } = group[0]!;
    const tip = field.tip ? `/TU${pdfText(field.tip)}` : '';
    const common = `/T${pdfText(nameFor(field.name))}${tip}${commonEntries(group.map((one) => one.field))}`;
    const parent = group.length > 1 || field.kind === 'radio' ? file.reserve() : undefined;
    for (const widget of group) {
      const rest = parent ? `/Parent ${parent}` : common;
      file.object(`<</Type/Annot/Subtype/Widget/F 4/Rect[${widget.box}]${look(widget)}${rest}>>`, widget.reference);
    }
    if (!parent) return group[0]!.reference;
    return file.object(`<<${common}/Kids[${group.map(({ reference }) => reference).join(' ')}]>>`, parent);
  });
  const font = file.object('<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>');
  return `/AcroForm<</Fields[${fields.join(' ')}]/DR<</Font<</Helv ${font}>>>>/DA(/Helv 0 Tf 0 g)>>`;
}
