import { historyitem_type_PresentationField } from '../../common/base/codes/objectTypes.ts';
import { TYPE_KIND } from '../../common/base/codes/placeholders.ts';
import { newGuid } from '../../common/base/ids/newGuid.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { addMethods, type MethodsBeyond, methodsOf } from '../../common/base/methods.ts';
import { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import {
  type CellFormat,
  g_aCultureInfos,
  getFullDatePattern,
  getShortDateFormat,
  NumFormatType,
  oNumFormatCache,
} from '../../common/numbers/index.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CopyOptions } from '../run/copyOptions.ts';
import { ParaRun } from '../run/ParaRun.ts';
import type { CRunWithPosition } from '../run/runRecords.ts';
import { dateText, englishUS, localTime } from './dateText.ts';

/** The forms of dates and times in American English; other languages have their own order of day, month and year. */
const formats = [
  'M/d/yyyy',
  'dddd, MMMM d, yyyy',
  'MMMM d, yyyy',
  'M/d/yy',
  'yyyy-MM-dd',
  'd-MMM-yy',
  'M.d.yyyy',
  'MMM. d, yy',
  'd MMMM yyyy',
  'MMMM yy',
  'MMM-yy',
  'M/d/yyyy h:mm AM/PM',
  'M/d/yyyy h:mm:ss AM/PM',
  'h:mm AM/PM',
  'h:mm:ss AM/PM',
  'H:mm',
  'H:mm:ss',
];
/** Those with the name of the month and no day of the week, and the month with its year. */
const fullDates: readonly number[] = [2, 8];
const monthOfYear = 9;
const formatOfType: { readonly [type: string]: number } = {
  datetimeFigureOut: 0,
  datetime1: 0,
  datetime2: 1,
  datetime3: 8,
  datetime4: 2,
  datetime5: 5,
  datetime6: 9,
  datetime7: 10,
  datetime8: 11,
  datetime9: 12,
  datetime10: 15,
  datetime11: 16,
  datetime12: 13,
  datetime13: 14,
};

/** In texts, months are large letters and words stand in single quotes; cultures have them as sheets do. */
const inTextNotation = (pattern: string): string =>
  pattern.replace(/"([^"]*)"|m+/g, (part, words?: string) =>
    words === undefined ? part.toUpperCase() : `'${words.replaceAll("'", '’')}'`,
  );

/** The form of a type of date field in a language. */
export function dateFormatOf(type: string, language: number | null | undefined): string {
  const index = formatOfType[type] ?? 0;
  const culture = language && language !== englishUS ? g_aCultureInfos[language] : undefined;
  if (!culture) return formats[index]!;
  if (index === 1) return inTextNotation(culture.LongDatePattern);
  const full = getFullDatePattern(culture);
  if (fullDates.includes(index)) return inTextNotation(full);
  // Where the year comes before the month, it does so without a day, too.
  const [month] = /^y(?:"[^"]*"|[^"dm])*m+(?:"[^"]*"|[^"d])*/.exec(full) ?? [];
  if (index === monthOfYear && month) return inTextNotation(month).trim();
  const short = getShortDateFormat(culture).replaceAll('/', culture.DateSeparator);
  return formats[index]!.replace('M/d/yyyy', inTextNotation(short));
}

/** The text of a cell. Who writes into it makes it a text of its own. */
export const cellTextField = 'TxLink';

/** The drawing that a text on a slide stands in, as far as its fields ask it. */
interface FieldOwner {
  readonly parent?: FieldOwner | null;
  readonly group?: FieldOwner | null;
  readonly num?: number | null;
  /** A `TYPE_KIND`. */
  readonly kind?: number;
}

const fieldBinary = methodsOf<CPresentationField>()({
  Write_ToBinary2(writer: CMemory): void {
    ParaRun.prototype.Write_ToBinary2.call(this, writer);
    writer.WriteString2(this.Guid);
    writer.WriteString2(this.FieldType);
    writer.WriteString2(this.stored);
    writer.WriteBool(this.PPr !== null);
    this.PPr?.Write_ToBinary(writer);
  },
  Read_FromBinary2(reader: FT_Stream2): void {
    ParaRun.prototype.Read_FromBinary2.call(this, reader);
    this.Guid = reader.GetString2();
    this.FieldType = reader.GetString2();
    this.stored = reader.GetString2();
    if (reader.GetBool()) {
      this.PPr = new CParaPr();
      this.PPr.Read_FromBinary(reader);
    }
    this.private_CalculateContent();
  },
});

const run = ParaRun.prototype;

/** Nobody writes into what is computed: text is typed beside it, and it is formatted, moved and removed as a whole. */
const fieldEditing = methodsOf<CPresentationField>()({
  IsSolid(): boolean {
    return this.FieldType !== cellTextField;
  },
  CheckRunBeforeAdd(element?: CRunElementBase | null): ParaRun | null {
    if (!this.IsSolid()) return run.CheckRunBeforeAdd.call(this, element);
    const beside = this.private_SplitRunInCurPos();
    beside?.SetThisElementCurrentInParagraph();
    return beside?.CheckRunBeforeAdd(element) ?? beside;
  },
  private_SplitRunInCurPos(): ParaRun | null {
    if (this.IsSolid() && this.State.ContentPos > 0) this.State.ContentPos = this.Content.length;
    return run.private_SplitRunInCurPos.call(this);
  },
  Split(position: CParagraphContentPos, depth: number): ParaRun {
    return this.IsSolid() ? this.createLike() : run.Split_Run.call(this, position.Get(depth));
  },
  cutOut(start: number, end: number): ParaRun {
    return this.IsSolid() ? this : run.cutOut.call(this, start, end);
  },
  removeElements(position: number, count: number): CRunWithPosition {
    const { Parent: parent } = this;
    if (!this.IsSolid() || !parent) return run.removeElements.call(this, position, count);
    const index = this.GetPosInParent();
    const left = this.createLike();
    left.SetPr(this.Pr.Copy());
    parent.AddToContent(index + 1, left, true);
    parent.RemoveFromContent(index, 1, true);
    return { Run: left, Pos: 0 };
  },
});
const groups = [fieldBinary, fieldEditing] as const;

export interface CPresentationField extends MethodsBeyond<ParaRun, typeof groups> {}

/** A run in the text of a slide whose letters are computed: the number of the slide, or the date. */
export class CPresentationField extends ParaRun {
  FieldType = '';
  Guid = '';
  PPr: CParaPr | null = null;
  /** What the field showed when it was saved: that of a kind that nobody computes stays. */
  stored = '';
  /** The letters that the field has put there itself. */
  private own = '';

  override get objectType(): number {
    return historyitem_type_PresentationField;
  }

  SetGuid(value: string): void {
    this.Guid = value;
  }
  SetFieldType(type: string): void {
    this.FieldType = type;
  }
  SetPPr(properties: CParaPr | null): void {
    this.PPr = properties;
  }
  /** Takes what the file says that the field shows. */
  setStoredText(text: string): void {
    this.stored = text;
    this.private_CalculateContent();
  }

  private get letters(): string {
    return this.textOfPart(0, this.Content.length);
  }
  /** Somebody has written into the text of a cell: it is text like any other. */
  get isWrittenOver(): boolean {
    return this.FieldType === cellTextField && this.letters !== this.own;
  }

  /** In a text document the copy is plain text. */
  override Copy(isSelected?: boolean, options: CopyOptions = {}): ReturnType<ParaRun['Copy']> {
    const paragraph = options.Paragraph as Paragraph | undefined;
    if (paragraph?.bFromDocument || this.isWrittenOver) return super.Copy(isSelected, options);
    // It stands in no paragraph yet: nobody must hear that its text changes.
    const copy = new CPresentationField(null);
    copy.SetGuid(newGuid());
    copy.SetFieldType(this.FieldType);
    copy.SetPPr(this.PPr?.Copy() ?? null);
    copy.stored = this.stored;
    copy.Set_Pr(this.Pr.Copy());
    copy.showText(this.private_GetString());
    return copy;
  }

  private_GetDateTimeFormat(type: string): CellFormat | null {
    const language = this.Get_CompiledPr(false).Lang.Val;
    return oNumFormatCache.get(dateFormatOf(type, language), NumFormatType.WordFieldDate);
  }

  /** What files hold: layouts and masters show the number of whatever slide was painted last. */
  getStoredText(): string {
    return this.FieldType === 'slidenum' && !this.isOfSlide() ? this.stored : this.private_GetString();
  }

  private_GetString(): string {
    if (this.FieldType === 'slidenum') return this.slideNumber() ?? this.stored;
    if (!this.FieldType.startsWith('datetime')) return this.stored;
    // Nearly all fields name it themselves: layouts have hundreds, which nobody may ever see.
    const inherited = (): CTextPr => (this.Paragraph?.Parent ? this.Get_CompiledPr(false) : this.Pr);
    const language = this.Pr.Lang.Val ?? inherited().Lang.Val;
    return dateText(dateFormatOf(this.FieldType, language), localTime(new Date()), language);
  }

  private get page(): FieldOwner | null | undefined {
    const body = this.Paragraph?.Parent?.GetParent?.() as FieldOwner | null | undefined;
    let drawing = body?.parent ?? null;
    while (drawing?.group) drawing = drawing.group;
    return drawing?.parent;
  }
  private isOfSlide(): boolean {
    const { page } = this;
    return !page || page.kind === undefined || page.kind === TYPE_KIND.SLIDE || page.kind === TYPE_KIND.NOTES;
  }
  private slideNumber(): string | null {
    const number = this.page?.num;
    return typeof number === 'number' ? String(number) : null;
  }

  /** Writes the letters anew. They follow from the field, so that there is nothing to undo. */
  private_CalculateContent(): void {
    this.showText(this.private_GetString());
  }

  private showText(text: string): void {
    ExecuteNoHistory(
      () => {
        const { Use, StartPos, EndPos } = this.Selection;
        this.Remove_FromContent(0, this.Content.length, true);
        this.AddText(text);
        this.own = this.letters;
        if (Use) this.SelectAll(EndPos - StartPos);
      },
      this,
      [],
    );
  }
}
addMethods(CPresentationField, groups);
registerObjectClass(historyitem_type_PresentationField, () => new CPresentationField());

/** A run without letters. Fields have none until they are shown. */
export const isBareRun = (item: CParagraphContentBase): boolean =>
  item.IsRun() &&
  !(item instanceof CPresentationField) &&
  !(item as ParaRun).IsParaEndRun() &&
  (item as ParaRun).Content.length === 0;
