/*
 * Keeps a document's lists and their definitions, and passes questions about labels on to the list
 * that an identifier names. A list stores just the identifier of its definition, so a level is
 * looked up from Num through the list to AbstractNum, unless the list has that level of its own.
 * Adding a list or a definition also points it back to this object, and a list needs that link to
 * reach its definition. An unknown identifier gives an empty result, not an error.
 */
import { c_oSerNumTypes } from '../../common/base/codes/binary/documentProperties.ts';
import { type KeptItems, keptBytes } from '../../common/base/records/keptItems.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { LabelMeasurer } from '../../common/formatting/text/labelText.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { CAbstractNum } from './CAbstractNum.ts';
import { CNum, type LevelNumbers } from './CNum.ts';
import type { Language } from './CNumberingLvl.ts';

/** The lists of a document. */
export class CNumbering {
  /**
   * Keyed by the list's Id, which is not its FileNumber.
   */
  Num: Record<string, CNum> = {};
  AbstractNum: Record<string, CAbstractNum> = {};
  AbstractNumByNsid: Record<number, CAbstractNum> = {};
  /** What the file says of its lists that nothing here knows. */
  kept: KeptItems | undefined = undefined;

  GetNum(numId: string): CNum | null {
    return this.Num[numId] ?? null;
  }

  GetAbstractNum(id: string): CAbstractNum | null {
    return this.AbstractNum[id] ?? null;
  }

  /** A new list with a definition of its own. */
  CreateNum(): CNum {
    const abstractNum = new CAbstractNum();
    this.AddAbstractNum(abstractNum);
    // The list gets an identifier, not the object, so the definition has to be in AbstractNum
    // before the list can find its levels.
    const num = new CNum(this, abstractNum.Id);
    this.AddNum(num);
    return num;
  }

  AddNum(num: CNum): string {
    num.Numbering = this;
    // The key is the Id of this moment: a list that is read from binary takes over its stored Id
    // first and is added afterwards. A list with the same Id is replaced.
    this.Num[num.Id] = num;
    return num.Id;
  }

  AddAbstractNum(abstractNum: CAbstractNum): string {
    this._AddAbstractNum(abstractNum, abstractNum.Id);
    return abstractNum.Id;
  }

  _AddAbstractNum(abstractNum: CAbstractNum, id: string): void {
    abstractNum.Numbering = this;
    this.AbstractNum[id] = abstractNum;
    this.CheckNsid(abstractNum);
  }

  /** Files a definition under its identifier. The first one that had it keeps it. */
  CheckNsid(abstractNum: CAbstractNum): void {
    const { nsid } = abstractNum;
    // Definitions without an nsid are left out, while 0 is a valid one.
    if (nsid !== undefined) this.AbstractNumByNsid[nsid] ??= abstractNum;
  }

  GetAllNumsByAbstractNum(abstractNum: CAbstractNum): CNum[] {
    return Object.values(this.Num).filter((num) => num.AbstractNumId === abstractNum.Id);
  }

  /** The list whose definition has a name, as fields call it. */
  GetNumByName(name: string): CNum | null {
    const isCalledSo = (abstractNum: CAbstractNum): boolean => {
      const bytes = keptBytes(abstractNum, c_oSerNumTypes.AbstractNum_Name);
      // The name is kept as raw UTF-16 bytes, and upper and lower case count as the same.
      return bytes !== undefined && new TextDecoder('utf-16le').decode(bytes).toLowerCase() === name.toLowerCase();
    };
    const abstractNum = Object.values(this.AbstractNum).find(isCalledSo);
    // Several lists can share the definition, and the first stands for them. A definition that no
    // list uses gives null.
    return (abstractNum && this.GetAllNumsByAbstractNum(abstractNum)[0]) ?? null;
  }

  CheckFormat(numId: string, level: number, format: number): boolean {
    return this.GetNum(numId)?.GetLvl(level)?.Format === format;
  }

  /** Adds the fonts of all labels. */
  GetAllFontNames(names: Record<string, unknown>): void {
    // Levels that lists have of their own count beside those of the definitions. An override that
    // changes just the first number has no level, and its empty array vanishes in flatMap.
    const levels = [
      ...Object.values(this.AbstractNum).flatMap((abstractNum) => abstractNum.Lvl),
      ...Object.values(this.Num).flatMap((num) => num.LvlOverride.flatMap((override) => override?.NumberingLvl ?? [])),
    ];
    for (const { TextPr } of levels) TextPr.Document_Get_AllFontNames(names);
  }

  GetText(
    numId: string,
    level: number,
    values: LevelNumbers,
    isWithoutLastLiteral = false,
    language?: Language,
  ): string {
    return this.GetNum(numId)?.GetText(level, values, isWithoutLastLiteral, language) ?? '';
  }

  Measure(
    numId: string,
    level: number,
    measurer: LabelMeasurer,
    values: LevelNumbers,
    textPr: CTextPr,
    theme?: CTheme | null,
  ): { Width: number; Ascent: number } {
    return this.GetNum(numId)?.Measure(measurer, level, values, textPr, theme) ?? { Width: 0, Ascent: 0 };
  }

  Draw(
    numId: string,
    level: number,
    x: number,
    y: number,
    graphics: CGraphicsBase,
    values: LevelNumbers,
    textPr: CTextPr,
    theme?: CTheme | null,
    isRtl = false,
  ): void {
    this.GetNum(numId)?.Draw(x, y, graphics, level, values, textPr, theme, isRtl);
  }
}
