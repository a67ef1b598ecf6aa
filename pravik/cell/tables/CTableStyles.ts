import { type CTableStyle, makePresetStyle, presetStyleNames } from './CTableStyle.ts';

const usualTableStyle = 'TableStyleMedium2';
const usualPivotStyle = 'PivotStyleLight16';

/** The styles that a workbook has for its tables: its own, and those that every workbook offers. */
export class CTableStyles {
  DefaultTableStyle = usualTableStyle;
  DefaultPivotStyle = usualPivotStyle;
  readonly CustomStyles = new Map<string, CTableStyle>();
  /** Those offered ones that somebody asked for. */
  private readonly presets = new Map<string, CTableStyle | null>();

  getStyle(name: string): CTableStyle | null {
    const own = this.CustomStyles.get(name);
    if (own) return own;
    let preset = this.presets.get(name);
    if (preset === undefined) {
      preset = makePresetStyle(name);
      this.presets.set(name, preset);
    }
    return preset;
  }

  /** The name of the style that new tables, or pivot tables, get. */
  getUsual(isPivot: boolean): string {
    const name = isPivot ? this.DefaultPivotStyle : this.DefaultTableStyle;
    if (this.getNames(isPivot).includes(name)) return name;
    return isPivot ? usualPivotStyle : usualTableStyle;
  }

  /** The names that can be chosen for tables, or for pivot tables. */
  getNames(isPivot: boolean): string[] {
    const own = [...this.CustomStyles.values()].filter(({ pivot, table }) => (isPivot ? pivot : table));
    const prefix = isPivot ? 'PivotStyle' : 'TableStyle';
    return [...own.map(({ name }) => name!), ...presetStyleNames().filter((name) => name.startsWith(prefix))];
  }
}
