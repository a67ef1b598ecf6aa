import { CTableStyle, isLikeStyle, makePresetStyle, presetStyleNames } from './CTableStyle.ts';

const usualTableStyle = 'TableStyleMedium2';
const usualPivotStyle = 'PivotStyleLight16';

/** The styles that a workbook has for its tables: its own, and those that every workbook offers. */
export class CTableStyles {
  DefaultTableStyle = usualTableStyle;
  DefaultPivotStyle = usualPivotStyle;
  readonly CustomStyles = new Map<string, CTableStyle>();
  /** Those that have come with tables of other workbooks: the file doesn't have them yet. */
  readonly added: CTableStyle[] = [];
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

  add(style: CTableStyle): void {
    if (!style.name || this.CustomStyles.has(style.name)) return;
    this.added.push(style);
    this.CustomStyles.set(style.name, style);
  }
  /** Takes away what has been added after the first ones. */
  takeAdded(first: number): CTableStyle[] {
    const taken = this.added.splice(first);
    for (const { name } of taken) this.CustomStyles.delete(name!);
    return taken;
  }

  /** Takes over the style that a table of another workbook has. Another one may be called so here: answers its name. */
  adopt(style: CTableStyle): string {
    for (let number = 1; ; number++) {
      const name = number === 1 ? style.name! : `${style.name} ${number}`;
      const known = this.getStyle(name);
      if (known && isLikeStyle(known, style)) return name;
      if (known) continue;
      this.add(Object.assign(new CTableStyle(), style, { name, displayName: name }));
      return name;
    }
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
