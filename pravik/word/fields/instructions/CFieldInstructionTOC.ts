import { fieldtype_TOC } from '../../../common/base/codes/fieldTypes.ts';
import { editor } from '../../../common/base/globals.ts';
import { codeWord, FieldInstructionBase } from './FieldInstructionBase.ts';

export interface TocStyle {
  Name: string;
  /** Undefined for a style without a level of its own. */
  Lvl: number | undefined;
}

/** The settings of a table of contents as the interface has them. */
export interface TableOfContentsSettings {
  get_Styles(): readonly TocStyle[];
  get_OutlineStart(): number;
  get_OutlineEnd(): number;
  get_Hyperlink(): boolean;
  readonly PageNumbers: boolean;
  readonly RightTab: boolean;
  readonly TabLeader: number | undefined;
  get_CaptionForInstruction(): string | null | undefined;
  IsIncludeLabelAndNumber(): boolean;
}

const isSettings = (settings: object): settings is TableOfContentsSettings =>
  'get_OutlineStart' in settings && 'get_CaptionForInstruction' in settings;

/** Separates a style from its level, and styles from each other. */
const listSeparator = (): string => {
  const document = editor?.WordControl?.m_oLogicDocument as { GetListSeparator?(): string } | null | undefined;
  return document?.GetListSeparator?.() ?? ',';
};

/** The list of a named entry that tells none. */
export const ownList = 'C';

/** A table of contents, or a list of what has captions. */
export class CFieldInstructionTOC extends FieldInstructionBase {
  readonly Type = fieldtype_TOC;
  PreserveTabs = false;
  RemoveBreaks = true;
  Hyperlinks = false;
  /** Between an entry and its page number; a right tab where it is empty. */
  Separator = '';
  HeadingS = -1;
  HeadingE = -1;
  Styles: TocStyle[] = [];
  SkipPageRef = false;
  SkipPageRefStart = -1;
  SkipPageRefEnd = -1;
  ForceTabLeader: number | undefined = undefined;
  Caption: string | undefined = undefined;
  CaptionOnlyText: string | undefined = undefined;
  /** Entries follow the outline levels of paragraphs, whatever their styles. */
  UseOutlineLevels = false;
  /** Only what stands in a bookmark is listed. */
  Bookmark: string | undefined = undefined;

  SetPreserveTabs(isOn: boolean): void {
    this.PreserveTabs = isOn;
  }
  SetRemoveBreaks(isOn: boolean): void {
    this.RemoveBreaks = isOn;
  }
  SetHyperlinks(isOn: boolean): void {
    this.Hyperlinks = isOn;
  }
  SetSeparator(separator: string): void {
    this.Separator = separator;
  }
  SetHeadingRange(start: number, end: number): void {
    this.HeadingS = start;
    this.HeadingE = end;
  }
  SetStylesArray(styles: readonly TocStyle[]): void {
    this.Styles = styles.map((style) => ({ ...style }));
  }
  SetPageRefSkippedLvls(isSkipping: boolean, start = -1, end = -1): void {
    this.SkipPageRef = isSkipping;
    this.SkipPageRefStart = start;
    this.SkipPageRefEnd = end;
  }
  SetCaption(caption: string | undefined): void {
    this.Caption = caption;
  }
  SetCaptionOnlyText(caption: string | undefined): void {
    this.CaptionOnlyText = caption;
  }

  /** Reads names of styles, each with its level behind it. */
  SetStylesArrayRaw(text: string): void {
    // Whoever wrote the field may part lists with another sign than the document does now: it stands before levels.
    const [, separator = listSeparator()] = /([,;])\s*\d\s*(?:\1|$)/.exec(text) ?? [];
    const pieces = text.split(separator);
    this.Styles = [];
    for (let index = 0; index < pieces.length; index++) {
      const Name = pieces[index]!.trim();
      const next = pieces[index + 1];
      const level = Number.parseInt(next ?? '', 10);
      if (next === undefined) this.Styles.push({ Name, Lvl: 1 });
      else {
        const hasLevel = !Number.isNaN(level);
        this.Styles.push({ Name, Lvl: hasLevel ? level : undefined });
        if (hasLevel) index++;
      }
    }
  }

  override renameStyle(known: string, name: string): boolean {
    const named = this.Styles.filter(({ Name }) => Name.toLowerCase() === known.toLowerCase());
    for (const style of named) style.Name = name;
    return named.length > 0;
  }

  /** The texts that fields in the document name, if they are listed: of which list, and of which levels, from 1 on. */
  namedEntries(): { list: string; levels: readonly [from: number, to: number] } | null {
    const [list, levels] = [this.wordsOf('f'), this.wordsOf('l')];
    if (!list && !levels) return null;
    const [from, to] = /^\s*(\d+)\s*-\s*(\d+)\s*$/.exec(levels?.[0] ?? '')?.slice(1) ?? [1, 9];
    return { list: list?.[0] ?? ownList, levels: [Number(from), Number(to)] };
  }

  /** All entries are such texts: none is a heading or a caption. */
  hasNamedEntriesOnly(): boolean {
    const hasOthers =
      this.HeadingS >= 0 || this.UseOutlineLevels || this.Styles.length > 0 || !this.IsTableOfContents();
    return !hasOthers && this.namedEntries() !== null;
  }

  override SetPr(settings: object): void {
    if (!isSettings(settings)) return;
    this.SetStylesArray(settings.get_Styles());
    this.SetHeadingRange(settings.get_OutlineStart(), settings.get_OutlineEnd());
    this.SetHyperlinks(settings.get_Hyperlink());
    this.SetPageRefSkippedLvls(!settings.PageNumbers);
    this.SetSeparator(settings.RightTab ? '' : ' ');
    this.ForceTabLeader = settings.TabLeader;
    const caption = settings.get_CaptionForInstruction();
    if (typeof caption !== 'string' || (!caption && this.Styles.length === 0)) return;
    const hasLabel = settings.IsIncludeLabelAndNumber();
    this.SetCaption(hasLabel ? caption : undefined);
    this.SetCaptionOnlyText(hasLabel ? undefined : caption);
    this.SetHeadingRange(-1, -1);
  }

  /** False for a list of what has captions. */
  IsTableOfContents(): boolean {
    return this.Caption === undefined && this.CaptionOnlyText === undefined;
  }

  ToString(): string {
    const separator = listSeparator();
    const styles = this.Styles.flatMap(({ Name, Lvl }) => (Lvl === undefined ? [Name] : [Name, Lvl])).join(separator);
    const range = (start: number, end: number): string => (start < 0 ? '' : ` "${start}-${end}"`);
    const parts = [
      this.HeadingS >= 0 && `\\o${range(this.HeadingS, this.HeadingE)}`,
      this.SkipPageRef && `\\n${range(this.SkipPageRefStart, this.SkipPageRefEnd)}`,
      this.Hyperlinks && '\\h',
      !this.RemoveBreaks && '\\x',
      this.PreserveTabs && '\\w',
      this.UseOutlineLevels && '\\u',
      this.Separator && `\\p "${this.Separator}"`,
      styles && `\\t "${styles}"`,
      this.Caption !== undefined && `\\c ${codeWord(this.Caption)}`,
      this.CaptionOnlyText !== undefined && `\\a ${codeWord(this.CaptionOnlyText)}`,
      this.Bookmark !== undefined && `\\b ${codeWord(this.Bookmark)}`,
    ];
    return ` TOC ${parts.filter(Boolean).join(' ')}${this.writeFurtherSwitches()}${this.writeGeneralSwitches()} `;
  }
}
