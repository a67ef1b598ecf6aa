import { isRTL } from '../../../../../common/main/lib/component/direction.ts';
import { ComboBox, type ComboBoxOptions } from '../../../../../common/main/lib/component/fields/ComboBox.ts';
import type { ItemRecord } from '../../../../../common/main/lib/component/stores.ts';
import { Metric } from '../../../../../common/main/lib/util/Metric.ts';

/** The name of a paper, its sides, and their unit. */
export type PaperText = readonly [caption: string, width: number, height: number, unit: string];

// Each measure reads from right to left, in a line that reads from left to right.
const [leftToRight, rightToLeft, end] = ['\u202a', '\u202b', '\u202c'];

/** Sizes of paper, in the unit that the person likes. */
export class PaperSizeBox extends ComboBox {
  constructor(options: ComboBoxOptions) {
    super({ ...options, editable: false });
    if (options.el) this.render();
  }

  private textOf(value: unknown): string {
    if (!Array.isArray(value)) return String(value ?? '');
    const [caption, width, height, unit] = value as unknown as PaperText;
    if (!isRTL()) return `${caption} (${width} ${unit} x ${height} ${unit})`;
    const measure = (length: number): string => `${rightToLeft}${length} ${unit}${end}`;
    return `${leftToRight}(${measure(height)} x ${measure(width)}) ${caption}${end}`;
  }

  override getDisplayValue(record: ItemRecord): string {
    return this.textOf(record.get('displayValue'));
  }

  updateFormControl(record: ItemRecord | null | undefined, customValue?: string | PaperText): void {
    this.setRawValue(this.textOf(customValue ?? record?.get('displayValue')));
  }

  override selectRecord(record: ItemRecord | null | undefined): void {
    super.selectRecord(record);
    this.updateFormControl(record);
  }

  /** Writes the sizes in the unit that counts now. */
  updatePaperSizeMetricUnit(): void {
    const unit = Metric.getCurrentMetricName();
    const lengthOf = (millimetres: number): number => Number(Metric.fnRecalcFromMM(millimetres).toFixed(2));
    const chosen = this.getValue();
    const papers = this.store.toJSON().map((paper) => {
      const size = paper['size'] as readonly [number, number] | undefined;
      if (!size) return paper;
      return { ...paper, displayValue: [paper['caption'], ...size.map(lengthOf), unit] };
    });
    this.setData(papers);
    this.setValue(chosen);
  }
}
