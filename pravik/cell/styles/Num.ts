import { long, text } from '../../common/base/records/kinds.ts';
import { canGetFormatByStandardId, getFormatByStandardId } from '../../common/numbers/standardFormats.ts';
import type { AttributeGetter, EntityDecoder } from '../../common/xml/EasySAXParser.ts';
import { absent, formatPart } from './formatPart.ts';
import { aStandartNumFormats } from './standardNumFormats.ts';
import { attributesOf, getNumFromXml } from './xmlValues.ts';

/** The numbers of a date and of one with a time, which every culture writes its own way. */
const cultureDates = [14, 22];

/** A number format: its code, and the number of a built-in one that looks as the user's culture has it. */
export class Num extends formatPart({ f: absent(text), id: absent(long) }) {
  constructor(values?: { f?: string | null; id?: number | null }) {
    super();
    const { f = null, id = null } = values ?? {};
    // Some programs write no code for the usual format.
    const isMissing = f === null && id === null;
    this.f = f || (isMissing ? null : (aStandartNumFormats[id ?? 0] ?? 'General'));
    if (id !== null && canGetFormatByStandardId(id)) this.id = id;
  }

  readAttributes(attributes: AttributeGetter, decode: EntityDecoder): void {
    const { numFmtId, formatCode } = attributesOf(attributes);
    const f = formatCode === undefined ? null : decode(formatCode);
    const read = new Num({ f, id: getNumFromXml(numFmtId) });
    this.f = read.f ?? 'General';
    this.id = read.id;
  }

  getFormat(): string {
    return (this.id === null ? null : getFormatByStandardId(this.id)) ?? this.f ?? 'General';
  }

  getNumFormat(): string {
    return this.getFormat();
  }
}

/** The number format with a code. A date that is usual to the user is so to everybody, whatever the culture. */
export function usualNum(code: string): Num {
  const id = cultureDates.find((one) => getFormatByStandardId(one) === code);
  return new Num(id === undefined ? { f: code } : { id });
}
