import {
  CombFormWidthRule,
  ComplexFormType,
  c_oKwePictureFormScaleFlag,
} from '../../common/base/codes/binary/documentControls.ts';
import { border_Single } from '../../common/base/codes/borders.ts';
import { c_oKweShd } from '../../common/base/codes/textFormatting.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { bare, bool, double, given, local, long, nested, text } from '../../common/base/records/kinds.ts';
import { readOptionalFields, writeOptionalFields } from '../../common/base/records/record.ts';
import { wordRecord } from '../../common/base/records/wordRecord.ts';
import { CreateUniFillByUniColor } from '../../common/format/fills/createFill.ts';
import { CorrectUniColor, type kwe_CColor } from '../../common/format/interface/kwe_CColor.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CDocumentShd, documentShd } from '../../common/formatting/CDocumentShd.ts';
import { private_GetWordLogicDocument } from '../../common/formatting/openDocument.ts';
import { ValueRecord } from '../../common/formatting/ValueRecord.ts';
import { objectById } from '../../common/history/changes/objectKinds.ts';
import { countSigns } from '../../common/text/signs.ts';
import { CTextFormFormat } from './CTextFormFormat.ts';
import type { FieldMaster } from './FormDocument.ts';

// What makes a content control a form, and what forms of a kind have besides.

const border = nested(() => CDocumentBorder);
const textEditor = 1;
/** So many cells has a comb of which nobody has said how many it has. */
const usualCells = 12;

/** What every form has. */
export class CSdtFormPr extends wordRecord(
  {
    /** Forms of one key and kind hold one value. */
    Key: text,
    Label: text,
    HelpText: text,
    Required: bool,
    Border: border,
    Shd: documentShd,
    /** Who fills the form in. A copy is filled in by the same. */
    Field: objectById<FieldMaster>(),
    /** The role that is meant to fill the form in, as long as it is not tied to one of the document. */
    RoleName: local(text),
  },
  ValueRecord,
) {
  /** A new form is to stand in a frame of its own. */
  private isFixed = false;

  override Is_Equal(other: this | null | undefined): boolean {
    return super.Is_Equal(other) && (this.RoleName ?? '') === (other?.RoleName ?? '');
  }

  GetKey(): string | undefined {
    return this.Key;
  }
  SetKey(key: string | undefined): void {
    this.Key = key;
  }
  GetLabel(): string | undefined {
    return this.Label;
  }
  SetLabel(label: string | undefined): void {
    this.Label = label;
  }
  GetHelpText(): string | undefined {
    return this.HelpText;
  }
  SetHelpText(help: string | undefined): void {
    this.HelpText = help;
  }
  GetRequired(): boolean {
    return this.Required ?? false;
  }
  SetRequired(isRequired: boolean): void {
    this.Required = isRequired;
  }
  GetFieldMaster(): FieldMaster | null {
    return this.Field ?? null;
  }
  SetFieldMaster(field: FieldMaster | null): void {
    this.Field = field ?? undefined;
  }
  GetRole(): string | undefined {
    return this.RoleName ?? this.Field?.getFirstUser()?.getRole();
  }
  SetRole(role: string | null | undefined): void {
    this.RoleName = role ?? undefined;
  }
  GetFixed(): boolean {
    return this.isFixed;
  }
  SetFixed(isFixed: boolean): void {
    this.isFixed = isFixed;
  }

  /** Takes a colour of the interface for the ground of the form. */
  SetKweShd(isShaded: boolean, color?: kwe_CColor | null): void {
    this.Shd = undefined;
    if (!isShaded || !color) return;
    const plain = { r: color.r, g: color.g, b: color.b, Auto: false };
    const Unifill = CreateUniFillByUniColor(CorrectUniColor(color, null, textEditor)!);
    const document = private_GetWordLogicDocument();
    if (document) Unifill.check(document.GetTheme(), document.GetColorMap());
    this.Shd = new CDocumentShd();
    this.Shd.Set_FromObject({
      Value: c_oKweShd.Clear,
      Color: plain,
      Fill: plain,
      Unifill,
    });
  }
}

/** Where a text goes on in another line says nothing of its format. */
const withoutBreaks = (text: string): string => text.replaceAll('\n', '');

/** What forms for text have besides. */
export class CSdtTextFormPr extends wordRecord(
  {
    /** -1 stands for no limit. */
    MaxCharacters: given(bare(long), () => -1),
    /** The text stands in cells, a character in each. */
    Comb: given(bare(bool), () => false),
    /** The width of a cell in twips; 0 leaves it to the text. */
    Width: given(bare(long), () => 0),
    /** What stands in empty cells, by its code. */
    CombPlaceholderSymbol: long,
    CombPlaceholderFont: text,
    CombBorder: border,
    MultiLine: given(bare(bool), () => false),
    /** The text is made to fit a form of fixed size. */
    AutoFit: given(bare(bool), () => false),
    WidthRule: given(bare(long), () => CombFormWidthRule.Auto as number),
    Format: given(bare(nested(() => CTextFormFormat)), () => new CTextFormFormat()),
  },
  ValueRecord,
) {
  constructor(
    maxCharacters = -1,
    isComb = false,
    width = 0,
    placeholder?: number,
    placeholderFont?: string,
    combBorder?: CDocumentBorder | null,
  ) {
    super();
    this.MaxCharacters = maxCharacters;
    this.Comb = isComb;
    this.Width = width;
    this.CombPlaceholderSymbol = placeholder;
    this.CombPlaceholderFont = placeholderFont;
    this.CombBorder = combBorder?.Copy();
  }

  override Write_ToBinary(writer: CMemory): void {
    writeOptionalFields(this.code, writer, this);
  }
  override Read_FromBinary(reader: FT_Stream2): void {
    readOptionalFields(this.code, reader, this);
  }

  GetMaxCharacters(): number {
    return this.MaxCharacters;
  }
  IsComb(): boolean {
    return this.Comb;
  }
  /** Gives each sign a cell, which is seen, or takes the cells away. */
  SetComb(isComb: boolean): void {
    this.Comb = isComb;
    if (!isComb) return;
    if (this.MaxCharacters <= 0) this.MaxCharacters = usualCells;
    this.CombBorder ??= Object.assign(new CDocumentBorder(), { Value: border_Single });
  }
  IsMultiLine(): boolean {
    return this.MultiLine;
  }
  GetWidth(): number {
    return this.Width;
  }
  SetWidth(width: number): void {
    this.Width = width;
  }
  GetFormat(): CTextFormFormat {
    return this.Format;
  }
  /** Whether a text may stand there while it is written. */
  TakesText(text: string): boolean {
    const { MaxCharacters: most } = this;
    const written = withoutBreaks(text);
    return (most <= 0 || written.length <= most || countSigns(written) <= most) && this.CheckFormat(text);
  }
  /** Whether a text may stand in the form; unless it is checked in full, whether more letters can still make it so. */
  CheckFormat(text: string, isFull = false): boolean {
    const written = withoutBreaks(text);
    return isFull ? this.Format.Check(written) : this.Format.CheckOnFly(written);
  }
}

/** How a picture stands in its form. */
export class CSdtPictureFormPr extends wordRecord(
  {
    ScaleFlag: given(long, () => c_oKwePictureFormScaleFlag.Always as number),
    Proportions: given(bool, () => true),
    /** The picture stays within the borders of the form. */
    Borders: given(bool, () => false),
    /** Which part of the room that is left stands before the picture, and above it. */
    ShiftX: given(double, () => 0.5),
    ShiftY: given(double, () => 0.5),
    /** Somebody signs here. */
    Signature: given(bool, () => false),
  },
  ValueRecord,
) {
  IsSignature(): boolean {
    return this.Signature;
  }
}

/** What the forms within a form make up together. */
export class CSdtComplexFormPr extends wordRecord(
  { Type: given(bare(long), () => ComplexFormType.Custom as number) },
  ValueRecord,
) {
  constructor(type: number = ComplexFormType.Custom) {
    super();
    this.Type = type;
  }

  override Write_ToBinary(writer: CMemory): void {
    writeOptionalFields(this.code, writer, this);
  }
  override Read_FromBinary(reader: FT_Stream2): void {
    readOptionalFields(this.code, reader, this);
  }

  GetType(): number {
    return this.Type;
  }
  SetType(type: number): void {
    this.Type = type;
  }
  IsLabeledCheckBox(): boolean {
    return this.Type === ComplexFormType.LabeledCheckBox;
  }
}
