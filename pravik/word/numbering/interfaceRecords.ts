import { interfaceRecord } from '../../common/base/records/interfaceRecord.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';

/** A part of a list label, as the dialogs of lists hold it: a `c_oKweNumberingLvlTextType` with its text or level. */
export class CKweNumberingLvlText {
  Type: number | undefined = undefined;
  Value: string | number | undefined = undefined;

  get_Type(): number | undefined {
    return this.Type;
  }

  put_Type(type: number): void {
    this.Type = type;
  }

  get_Value(): string | number | undefined {
    return this.Value;
  }

  put_Value(value: string | number): void {
    this.Value = value;
  }
}

/** The record of a list level in the dialogs. A getter that answers nothing leaves its property as it is. */
export interface KweNumberingLvl {
  TextPr?: CTextPr;
  ParaPr?: CParaPr;
  get_Format(): number | undefined;
  put_Format(format: number): void;
  get_Align(): number | undefined;
  put_Align(align: number): void;
  get_Restart(): number | undefined;
  put_Restart(restart: number): void;
  get_Start(): number | undefined;
  put_Start(start: number): void;
  get_Suff(): number | undefined;
  put_Suff(suff: number): void;
  get_Text(): readonly CKweNumberingLvlText[] | undefined;
  put_Text(text: CKweNumberingLvlText[]): void;
  get_TextPr(): CTextPr | undefined;
  get_ParaPr(): CParaPr | undefined;
  get_PStyle(): string | undefined;
  put_PStyle(styleId: string | undefined): void;
  get_IsLgl(): boolean | undefined;
  put_IsLgl(isLegal: boolean): void;
  /** The picture in the place of a bullet; null for none. */
  get_Image(): string | null | undefined;
  put_Image(source: string | null): void;
}

type Maybe<T> = T | undefined;

export class kwe_CNumberingLvl
  extends interfaceRecord({
    /** A `c_oKweNumberingFormat` number. */
    Format: undefined as Maybe<number>,
    /** On which side of its place the label stands: an `align_` number. */
    Align: undefined as Maybe<number>,
    /** -1 where the numbers begin again behind each paragraph of a higher level, 0 where they go on. */
    Restart: undefined as Maybe<number>,
    Start: undefined as Maybe<number>,
    /** What follows the label: a `c_oKweNumberingSuff` number. */
    Suff: undefined as Maybe<number>,
    Text: undefined as Maybe<readonly CKweNumberingLvlText[]>,
    TextPr: undefined as Maybe<CTextPr>,
    ParaPr: undefined as Maybe<CParaPr>,
    PStyle: undefined as Maybe<string>,
    IsLgl: undefined as Maybe<boolean>,
    Image: undefined as Maybe<string | null>,
  })
  implements KweNumberingLvl {}
