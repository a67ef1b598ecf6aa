import { type XmlElement, xml } from '../xml/XmlElement.ts';

/** Files that number such texts themselves count from 1. */
const firstNumber = 0x4000;

const said = /^w:(?:t|drawing|pict|object|tbl)$/;
const saysSomething = ({ name, children }: XmlElement): boolean => said.test(name) || children.some(saysSomething);

/** Texts that run through several boxes, where each box names the next one: shapes of today count them instead. */
export class LinkedTexts {
  private readonly places = new Map<string, { readonly id: number; readonly seq: number }>();

  /** What a box says of its text. Boxes behind the first one have none of their own; what one has all the same stays. */
  textOf(box: string | undefined, next: string | undefined, content: XmlElement | undefined): XmlElement | undefined {
    const told = box === undefined ? undefined : this.places.get(box);
    const place = told ?? (next ? { id: firstNumber + this.places.size, seq: 0 } : undefined);
    if (place && next) this.places.set(next, { id: place.id, seq: place.seq + 1 });
    if (told && !(content && saysSomething(content))) return xml('wps:linkedTxbx', told);
    return content && xml('wps:txbx', { id: told ? undefined : place?.id }, content);
  }
}
