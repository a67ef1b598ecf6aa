import { named } from '#pravik/common/base/named.ts';
import type { TargetLinks } from '../binary/state.ts';
import { fieldRuns, usualFormula } from '../docx/newFields.ts';
import { symbolOfCode } from '../docx/symbolField.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { type FormField, formFieldElement } from './formFields.ts';
import type { TextFlow } from './TextFlow.ts';

export interface Field {
  instruction: string;
  /** The place among the runs of the paragraph in which it begins, and how many paragraphs were there. */
  start: number;
  paragraphs: number;
  /** The text that it stands in, which may have others within: notes and boxes. */
  readonly flow: TextFlow;
  /** Fields among the words of the instruction. */
  readonly inner: { readonly at: number; readonly runs: readonly XmlElement[] }[];
  /** What people fill in. */
  form?: FormField;
  /** It keeps what it shows. */
  isLocked?: boolean;
  /** Its beginning has been written. */
  isOpen?: boolean;
}

/** Fields that are one word each. */
export const ownFields: Readonly<Record<string, string>> = named({
  ...{ chpgn: 'PAGE', chdate: 'DATE', chtime: 'TIME', sectnum: 'SECTION' },
  ...{ chdpl: 'DATE \\@ "dddd, MMMM d, yyyy"', chdpa: 'DATE \\@ "ddd, MMM d, yyyy"' },
});

export const isLink = ({ instruction }: Field): boolean => /^\s*HYPERLINK\b/i.test(instruction);
export const isIndex = ({ instruction }: Field): boolean => /^\s*(TOC|INDEX|BIBLIOGRAPHY)\b/i.test(instruction);

/** The words of an instruction with the fields among them. */
function instructionRuns({ instruction, inner }: Field): XmlElement[] {
  const words = (from = 0, to?: number): XmlElement =>
    xml('w:r', {}, xml('w:instrText', { 'xml:space': 'preserve' }, instruction.slice(from, to)));
  const parts = inner.flatMap(({ at, runs }, index) => [words(inner[index - 1]?.at, at), ...runs]);
  return [...parts, words(inner.at(-1)?.at)];
}

/** A field within a paragraph. Links stand around what they show. */
export function writtenField(field: Field, shown: readonly XmlElement[], links: TargetLinks): readonly XmlElement[] {
  const instruction = usualFormula(field.instruction.trim());
  if (!instruction) return shown;
  const address = /^HYPERLINK\s+(?:"([^"]*)"|([^\s"\\]\S*))/i.exec(instruction)?.slice(1).join('');
  const ofSwitch = (letter: string): string | undefined =>
    new RegExp(`\\\\${letter}\\s+"([^"]*)"`, 'i').exec(instruction)?.[1];
  const anchor = ofSwitch('l');
  if (isLink(field) && (address || anchor)) {
    if (shown.length === 0) return [];
    const target = {
      'r:id': address ? links.link(address) : undefined,
      'w:anchor': anchor,
      'w:tooltip': ofSwitch('o'),
    };
    return [xml('w:hyperlink', target, ...shown)];
  }
  const sign = shown.length === 0 ? symbolOfCode(instruction) : undefined;
  const written = fieldRuns(instruction, sign ? [xml('w:r', {}, sign)] : shown);
  if (field.inner.length > 0) written.splice(1, 1, ...instructionRuns(field));
  if (field.isLocked) written[0]!.children[0]!.set('w:fldLock', 1);
  if (field.form) written[0]!.children[0]!.add(formFieldElement(field.form));
  return written;
}
