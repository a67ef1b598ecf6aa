/*
 * Carries the settings of a table of contents between a field's instruction and whoever reads or
 * changes them. `of` fills a new object from a parsed instruction, and the accessors then work on
 * the same public fields, without checks or side effects. Changing the object leaves the list of
 * styles in the instruction as it was.
 */
import { c_oKweTabLeader } from '../../common/base/codes/textFormatting.ts';
import type {
  CFieldInstructionTOC,
  TableOfContentsSettings,
  TocStyle,
} from '../fields/instructions/CFieldInstructionTOC.ts';

/** How a table of contents, or a list of what has captions, is to be made. */
export class CTableOfContentsPr implements TableOfContentsSettings {
  Styles: TocStyle[] = [];
  /** Levels of headings, from 1 on; -1 for none. */
  OutlineStart = 1;
  OutlineEnd = 3;
  Hyperlink = true;
  PageNumbers = true;
  /** Page numbers stand at the right edge. */
  RightTab = true;
  TabLeader: number | undefined = c_oKweTabLeader.Dot;
  /** What is numbered, for a list of captions. */
  Caption: string | undefined = undefined;
  IsIncludeLabel = true;
  /** One of `c_oKweTOCStylesType`, or of `c_oKweTOFStylesType`; undefined keeps the looks. */
  StylesType: number | undefined = undefined;

  /** The settings that a field was made with. */
  static of(instruction: CFieldInstructionTOC): CTableOfContentsPr {
    // `StylesType` is not taken from the instruction and stays undefined.
    const settings = new CTableOfContentsPr();
    settings.Styles = [...instruction.Styles];
    // An instruction that names no headings, no styles and not just named entries takes in all
    // levels: a `HeadingS` of -1 then becomes the range 1 to 9. With a style listed, the -1 is
    // passed on and means no headings.
    const isAll = instruction.HeadingS < 0 && instruction.Styles.length === 0 && !instruction.hasNamedEntriesOnly();
    settings.put_OutlineRange(isAll ? 1 : instruction.HeadingS, isAll ? 9 : instruction.HeadingE);
    settings.Hyperlink = instruction.Hyperlinks;
    settings.PageNumbers = !instruction.SkipPageRef;
    // A separator takes the place of the tab, so having one turns the right alignment off.
    settings.RightTab = !instruction.Separator;
    settings.TabLeader = instruction.ForceTabLeader;
    // Both kinds of caption share this one field, and `Caption` wins where both are set. Which
    // kind it was survives only in `IsIncludeLabel`, which is false as soon as `CaptionOnlyText`
    // is defined.
    settings.Caption = instruction.Caption ?? instruction.CaptionOnlyText;
    settings.IsIncludeLabel = instruction.CaptionOnlyText === undefined;
    return settings;
  }

  /**
   * Hands out the list itself, not a copy, hence the readonly type; `put_Styles` does copy what it
   * is given.
   */
  get_Styles(): readonly TocStyle[] {
    return this.Styles;
  }
  put_Styles(styles: readonly TocStyle[]): void {
    this.Styles = [...styles];
  }
  get_OutlineStart(): number {
    return this.OutlineStart;
  }
  get_OutlineEnd(): number {
    return this.OutlineEnd;
  }
  /**
   * Sets both ends together and as given: neither their order nor their range is checked.
   */
  put_OutlineRange(start: number, end: number): void {
    this.OutlineStart = start;
    this.OutlineEnd = end;
  }
  get_Hyperlink(): boolean {
    return this.Hyperlink;
  }
  put_Hyperlink(isLink: boolean): void {
    this.Hyperlink = isLink;
  }
  get_ShowPageNumbers(): boolean {
    return this.PageNumbers;
  }
  put_ShowPageNumbers(isShown: boolean): void {
    this.PageNumbers = isShown;
  }
  get_RightAlignTab(): boolean {
    return this.RightTab;
  }
  put_RightAlignTab(isRight: boolean): void {
    this.RightTab = isRight;
  }
  get_TabLeader(): number | undefined {
    return this.TabLeader;
  }
  put_TabLeader(leader: number | undefined): void {
    this.TabLeader = leader;
  }
  get_StylesType(): number | undefined {
    return this.StylesType;
  }
  put_StylesType(type: number | undefined): void {
    this.StylesType = type;
  }
  get_Caption(): string | undefined {
    return this.Caption;
  }
  put_Caption(caption: string | undefined): void {
    this.Caption = caption;
  }
  get_CaptionForInstruction(): string | undefined {
    return this.Caption;
  }
  IsIncludeLabelAndNumber(): boolean {
    return this.IsIncludeLabel;
  }
  put_IncludeLabelAndNumber(isIncluded: boolean): void {
    this.IsIncludeLabel = isIncluded;
  }
}
