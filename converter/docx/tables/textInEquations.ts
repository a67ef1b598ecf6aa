import type { Field } from '../../binary/List.ts';
import type { Encoder } from '../../binary/state.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';

// An equation of the editor holds letters and signs alone. Pictures, notes and comments that a file has in one belong to the
// text around it: comments to the whole equation, the others stand where they parted it, or behind the part that held them.

const ownRuns = /^w:(drawing|pict|object|footnoteReference|endnoteReference)$/;
const comments = /^w:comment(RangeStart|RangeEnd|Reference)$/;

const isRun = ({ name }: XmlElement): boolean => name === 'm:r' || name === 'w:r';
const hasContent = ({ children }: XmlElement): boolean => children.some(({ name }) => !name.endsWith('Pr'));

/** What was taken out of equations. */
class Taken {
  readonly before: XmlElement[] = [];
  readonly behind: XmlElement[] = [];
  runs: XmlElement[] = [];

  /** Leaves an element without what belongs to the text. */
  from(element: XmlElement): void {
    if (!element.children.length) return;
    const format = isRun(element) ? element.children.find(({ name }) => name === 'w:rPr') : undefined;
    element.children = element.children.filter((child) => {
      const { name } = child;
      if (ownRuns.test(name)) this.runs.push(xml('w:r', {}, [format, child]));
      else if (!comments.test(name)) {
        this.from(child);
        return true;
      } else if (name === 'w:commentRangeStart') this.before.push(child);
      else this.behind.push(name === 'w:commentRangeEnd' ? child : xml('w:r', {}, [format, child]));
      return false;
    });
  }

  /** An equation, with the runs that part it. */
  part(equation: XmlElement): XmlElement[] {
    const parts: XmlElement[] = [];
    let part = xml(equation.name);
    for (const child of equation.children) {
      const hadContent = hasContent(child);
      const holder = xml(equation.name, {}, child);
      this.from(holder);
      if (!hadContent || hasContent(child)) part.children.push(...holder.children);
      if (!this.runs.length) continue;
      if (hasContent(part)) parts.push(part);
      parts.push(...this.runs);
      this.runs = [];
      part = xml(equation.name);
    }
    if (!parts.length) {
      equation.children = part.children;
      return [equation];
    }
    return hasContent(part) ? [...parts, part] : parts;
  }
}

/** A field of equations that hands over to the text what belongs there. */
export const withTextAround = (field: Field, encodeChild: (out: Encoder, child: XmlElement) => void): Field => ({
  ...field,
  encode(out, framing, from) {
    const taken = new Taken();
    const isLine = from.name === 'm:oMathPara';
    const parts = isLine ? [from] : taken.part(from);
    if (isLine) from.children = from.children.flatMap((one) => (one.name === 'm:oMath' ? taken.part(one) : [one]));
    const all = [...taken.before, ...parts, ...taken.behind];
    if (all.length === 1 && all[0] === from) field.encode(out, framing, from);
    else for (const one of all) encodeChild(out, one);
  },
});
