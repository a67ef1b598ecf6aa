/*
 * Turns a syntax tree into one line of text, so that trees can be compared and read as strings.
 * shown() first deals with what is no node, then picks a form by the node's type and calls itself
 * for the parts. Parts of several items get braces and absent scripts are left out, so the nesting
 * stays visible.
 */
import {
  LIMIT_LOW,
  LINEAR_FRACTION,
  NO_BAR_FRACTION,
  SKEWED_FRACTION,
  VJUST_TOP,
} from '../../../../common/base/codes/equations.ts';
import { type Content, type EquationTree, isNode, Struc } from '../tree.ts';

/**
 * A fraction type without an entry adds nothing to "frac".
 */
const bars: Readonly<Record<number, string>> = {
  [SKEWED_FRACTION]: '⁄',
  [LINEAR_FRACTION]: '∕',
  [NO_BAR_FRACTION]: '¦',
};

/** A syntax tree as a short text: "frac(a b)", "sub(x 1)"; an empty place is "∅", a space "␣". */
export function shown(content: Content | undefined): string {
  if (content === undefined) return '∅';
  // A bare string gets quotes, which tells it apart from a character node with the same text.
  if (typeof content === 'string') return `'${content}'`;
  if (Array.isArray(content)) return content.length ? content.map(shown).join(' ') : '∅';
  if (!isNode(content)) return '∅';
  // Braces appear only around two or more items: a list of a and b gives "{a b}", a list of just a
  // gives "a".
  const part = (place: Content | undefined): string =>
    Array.isArray(place) && place.length > 1 ? `{${shown(place)}}` : shown(place);
  // The lower script comes first, each with a space before it, as in " _1 ^2". An undefined script
  // is skipped, while an empty list still shows as "∅".
  const scripts = ({ up, down }: { up?: Content; down?: Content }): string =>
    `${down === undefined ? '' : ` _${part(down)}`}${up === undefined ? '' : ` ^${part(up)}`}`;
  switch (content.type) {
    case Struc.char:
    case Struc.other:
      return content.value === '' ? '""' : content.value.replaceAll(' ', '␣');
    case Struc.minus:
      return `minus(${part(content.value)})`;
    case Struc.frac:
      return `frac${bars[content.fracType] ?? ''}(${part(content.up)} ${part(content.down)})`;
    case Struc.bracket_block: {
      // With a counter above 1 the value is a list of sections; otherwise the value itself is the
      // only section.
      const sections = content.counter > 1 ? (content.value as Content[]) : [content.value];
      return `⟦${content.left} ${sections.map(shown).join(' ¦ ')} ${content.right}⟧`;
    }
    case Struc.nary:
      return `nary(${content.value}${scripts(content)} of ${part(content.third)})`;
    case Struc.accent: {
      const mark = typeof content.value === 'string' ? content.value : content.value.value!;
      return `accent(${mark.codePointAt(0)!.toString(16)} ${part(content.base)})`;
    }
    case Struc.sub_sub:
      return `script(${part(content.value)}${scripts(content)})`;
    case Struc.pre_script:
      return `pre(${scripts(content).trim()} ${part(content.value)})`;
    case Struc.group_character: {
      const place = content.isBelow === VJUST_TOP ? 'over' : 'under';
      return `${place}(${content.hBrack.data} ${part(content.value)}${scripts(content)})`;
    }
    case Struc.horizontal:
    case Struc.limit: {
      const isHorizontal = content.type === Struc.horizontal;
      // The two types keep their side and their base under different property names, but both
      // sides are compared with LIMIT_LOW.
      const place = (isHorizontal ? content.VJUSTType : content.isBelow) === LIMIT_LOW ? '┬' : '┴';
      const base = isHorizontal ? content.hBrack : content.base;
      return `${isHorizontal ? 'arrow' : 'limit'}(${part(base)} ${place} ${part(content.value)})`;
    }
    case Struc.func:
      return `func(${part(content.value)} of ${part(content.third)})`;
    case Struc.func_lim:
      return `func(${content.value.value}${scripts(content)} of ${part(content.third)})`;
    case Struc.radical:
      return `root(${content.index === undefined ? '' : `${part(content.index)} & `}${part(content.value)})`;
    case Struc.box:
      return `box(${part(content.value)})`;
    case Struc.rect:
      return `rect(${part(content.value)})`;
    case Struc.phantom:
      return `phantom(${content.sign} ${part(content.value)})`;
    case Struc.matrix:
    case Struc.array: {
      const rows = content.value.map((row) => (Array.isArray(row) ? row.map(shown).join(' & ') : '∅'));
      const name = content.type === Struc.array ? 'array' : `matrix${content.strMatrixType ?? ''}`;
      return `${name}[${rows.join(' @ ')}]`;
    }
  }
}

export const shownTree = (tree: EquationTree): string => shown(tree.body);
