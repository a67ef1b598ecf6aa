import { LineEndType } from '#pravik/common/base/codes/drawing.ts';
import { ComboBox, type ComboBoxOptions } from '../../component/fields/ComboBox.ts';
import type { Drawing } from '../../component/icons/drawing.ts';
import { addIcons } from '../../component/icons/sprite.ts';
import type { ItemRecord } from '../../component/stores.ts';
import { element, html, type Markup } from '../../core/markup.ts';

/** The names of the pictures of line ends, which are followed by "arrow-" and the number of the size. */
export const arrowPictures: Readonly<Record<number, string>> = {
  [LineEndType.None]: 'no-',
  [LineEndType.Triangle]: 'triangle-',
  [LineEndType.Arrow]: 'open-',
  [LineEndType.Stealth]: 'stealth-',
  [LineEndType.Diamond]: 'diamond-',
  [LineEndType.Oval]: 'oval-',
};
/** There are three widths, and three lengths of each. */
export const arrowSizeCount = 9;

/** The picture of the middle size stands for a style. */
const middle = 5;

/** Half the width, and the length, from large to small. */
const reaches = [6, 4.5, 3];
const lengths = [12, 9, 6];

/** An end at the left of a line, with its tip at 2, 10. */
function drawArrow(kind: string, size: number): Drawing {
  const reach = reaches[Math.floor(size / 3)]!;
  const length = lengths[size % 3]!;
  const [top, bottom, end] = [10 - reach, 10 + reach, 2 + length];
  const line = (from: number): string => `M${from} 10H19`;
  const centre = 2 + length / 2;
  if (kind === 'triangle-') return { line: line(end), fill: `M2 10L${end} ${top}V${bottom}z` };
  if (kind === 'open-') return { line: `${line(2.5)}M${end} ${top}L2.5 10L${end} ${bottom}` };
  if (kind === 'stealth-')
    return { line: line(end - 2), fill: `M2 10L${end} ${top}L${end - length / 3} 10L${end} ${bottom}z` };
  if (kind === 'diamond-') return { line: line(end), fill: `M2 10L${centre} ${top}L${end} 10L${centre} ${bottom}z` };
  if (kind === 'oval-')
    return { line: line(end), fill: `M2 10A${length / 2} ${reach} 0 1 1 ${end} 10A${length / 2} ${reach} 0 1 1 2 10z` };
  return { line: line(2) };
}

/** Puts the pictures of all ends into the page. */
export function addArrowIcons(): void {
  const sizes = Array.from({ length: arrowSizeCount }, (_, size) => size);
  addIcons(
    Object.fromEntries(
      Object.values(arrowPictures).flatMap((kind) =>
        sizes.map((size) => [`${kind}arrow-${size + 1}`, drawArrow(kind, size)]),
      ),
    ),
  );
}

/** What the picture of an end is called: that of a style, or of a size of one. */
export function arrowIcon(record: ItemRecord | null | undefined): string {
  if (!record) return '';
  const idsvg = record.get('idsvg');
  return idsvg ? `${idsvg}arrow-${middle}` : `${record.get('typearrow')}arrow-${Number(record.get('value')) + 1}`;
}

const picture = (name: string): Markup => html`<svg class="icon" aria-hidden="true"><use href="#${name}"/></svg>`;

/** A list of line ends, which are shown as pictures. */
export class ArrowBox extends ComboBox {
  #face: SVGUseElement | null = null;

  constructor(options: ComboBoxOptions) {
    super({
      ...options,
      editable: false,
      itemTemplate: (record) =>
        html`<li id="${record.get('id')}"><a tabindex="-1" role="menuitemcheckbox" aria-checked="false" aria-label="${record.get('displayValue')}" title="${record.get('displayValue')}">${picture(arrowIcon(record))}</a></li>`,
    });
    if (options.el) this.render();
    const face = element(html`<span class="arrow-face">${picture('')}</span>`);
    this.cmpEl.prepend(face);
    this.#face = face.querySelector('use');
    this.on('selected', () => this.updateFormControl(this.getSelectedRecord()));
  }

  /** Shows the picture of an entry on the closed field. */
  updateFormControl(record: ItemRecord | null | undefined): void {
    this.#face?.setAttribute('href', `#${arrowIcon(record)}`);
  }

  override setValue(value: unknown, defValue?: string): void {
    super.setValue(value, defValue);
    this.updateFormControl(this.getSelectedRecord());
  }
}
