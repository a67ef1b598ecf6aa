import { styletype_Character, styletype_Paragraph } from '../../../common/base/codes/binary/documentProperties.ts';
import {
  historydescription_Document_ClearFormatting,
  historydescription_Document_FormatParagraph,
  historydescription_Document_FormatText,
  historydescription_Document_PasteFormatting,
  historydescription_Document_SetList,
  historydescription_Document_SetParagraphAlignHotKey,
  historydescription_Document_SetStyle,
} from '../../../common/base/codes/historyDescriptions.ts';
import { historyitem_Document_DefaultTab } from '../../../common/base/codes/historyItems.ts';
import {
  align_Center,
  align_Justify,
  align_Left,
  align_Right,
  highlight_None,
  vertalign_Baseline,
} from '../../../common/base/codes/textFormatting.ts';
import { editor } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { double } from '../../../common/base/records/kinds.ts';
import { CorrectMMToTwips } from '../../../common/base/units.ts';
import { CBullet } from '../../../common/format/bullets/CBullet.ts';
import { CreateUniColorRGB } from '../../../common/format/colors/CUniColor.ts';
import { CreateSolidFillRGB } from '../../../common/format/fills/createFill.ts';
import { NumPr } from '../../../common/formatting/paragraph/NumPr.ts';
import { CFontCalculator, type FontContent } from '../../../common/formatting/text/CFontCalculator.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CTextFormattingPasteData } from '../../../common/formatting/text/CTextFormattingPasteData.ts';
import { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { ParaTextPr } from '../../../common/formatting/text/ParaTextPr.ts';
import { AddAndExecuteChange } from '../../../common/history/AddAndExecuteChange.ts';
import { propertyChange } from '../../../common/history/changes/CChangesBaseProperty.ts';
import { CDrawingFormattingPasteData } from '../../../common/interaction/commands/CDrawingFormattingPasteData.ts';
import { withoutReachedEnd } from '../../content/reachedEnd.ts';
import { addTextEffects, paragraphRecordOf, textRecordOf } from '../../interface/formattingState.ts';
import {
  bodyTextLevel,
  kwe_CParagraphProperty,
  kwe_CTextProp,
  type ListKind,
} from '../../interface/paragraphRecords.ts';
import { kwe_CTextPr } from '../../interface/textRecords.ts';
import { CNumberingLvl } from '../../numbering/CNumberingLvl.ts';
import type { ListDescription } from '../../numbering/listDescriptions.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CDocument } from '../CDocument.ts';
import { CSelectedElementsInfo } from '../CSelectedElementsInfo.ts';

const CChangesDefaultTab = propertyChange(historyitem_Document_DefaultTab, double, ({ Settings }: CDocument, size) => {
  if (size) Settings.DefaultTab = size;
});

/** What can be switched on and off. */
export type TextSwitch = 'Bold' | 'Italic' | 'Underline' | 'Strikeout';

/** Complex scripts have fields of their own: whoever formats text means both. */
const twins = { Bold: 'BoldCS', Italic: 'ItalicCS', FontSize: 'FontSizeCS' } as const;

/** Those of the usual bullets. */
const fontsOfBullets = ['Symbol', 'Courier New', 'Wingdings'];

/** The formatting commands, each one step to undo, and what holds at the cursor. */
export const documentFormatting = methodsOf<CDocument>()({
  /** Formats the selected text, the word around the cursor, or else what will be typed there. */
  FormatText(values: Partial<CTextPr>): boolean {
    const all: Record<string, unknown> = this.IsDocumentEditor() ? { ...values } : withDrawingColors(values);
    for (const [name, twin] of Object.entries(twins)) if (name in values) all[twin] = all[name];
    const format = (): void => {
      this.onTarget('AddToParagraph', new ParaTextPr(all));
      this.setMergeFormatComplexFieldOnApplyTextPr();
    };
    return this.edit(historydescription_Document_FormatText, format, values);
  },

  /** Where only a part of the text has the formatting, all of it gets it. */
  SwitchText(name: TextSwitch): boolean {
    return this.FormatText({ [name]: this.getShownTextPr()?.[name] !== true });
  },

  /** Raises or lowers the text; text that is there already goes back to its line. */
  SwitchVertAlign(place: number): boolean {
    const isThere = this.onTarget('GetCalculatedTextPr')?.VertAlign === place;
    return this.FormatText({ VertAlign: isThere ? vertalign_Baseline : place });
  },

  StepFontSize(isIncrease: boolean): boolean {
    return this.edit(historydescription_Document_FormatText, () => {
      this.onTarget('IncreaseDecreaseFontSize', isIncrease);
      this.setMergeFormatComplexFieldOnApplyTextPr();
    });
  },

  ClearFormatting(isClearParaPr = true, isClearTextPr = true): boolean {
    return this.edit(historydescription_Document_ClearFormatting, () =>
      this.onTarget('ClearParagraphFormatting', isClearParaPr, isClearTextPr),
    );
  },

  ApplyFormatting(data: CTextFormattingPasteData | CDrawingFormattingPasteData): boolean {
    if (data instanceof CDrawingFormattingPasteData)
      return this.getGraphicController(this.CurPage)?.pasteFormatting(data.getDocData()) ?? false;
    return this.edit(historydescription_Document_PasteFormatting, () => {
      const keepLists = this.listsToKeep(data.ParaPr?.NumPr);
      this.onTarget('PasteFormatting', data);
      keepLists();
      this.setMergeFormatComplexFieldOnApplyTextPr();
    });
  },

  /**
   * Items that get the look of one further down stay in their list where that has the same level. The list of the other one
   * would begin with them, and go on in its old place with other numbers. The answer is for when they have the look.
   */
  listsToKeep(painted: NumPr | undefined): () => void {
    const num = painted?.IsValid() ? this.GetNumbering().GetNum(painted.NumId!) : null;
    const index = painted?.Lvl ?? 0;
    const level = num?.GetLvl(index);
    const items = (): Paragraph[] => (num ? this.GetAllParagraphsByNumbering(new NumPr(num.Id)) : []);
    const [first] = items();
    if (!num || !level || !first) return () => undefined;
    const lists = new Map<Paragraph, string>();
    for (const paragraph of this.getFormattedParagraphs()) {
      const id = paragraph.GetNumPr()?.NumId;
      const own = id && id !== num.Id ? this.GetNumbering().GetNum(id) : null;
      if (own?.AbstractNumId === num.AbstractNumId && own.GetLvl(index)?.IsEqual(level)) lists.set(paragraph, own.Id);
    }
    return () => {
      const all = lists.size ? items() : [];
      for (const paragraph of all.slice(0, all.indexOf(first))) {
        const own = lists.get(paragraph);
        if (own) paragraph.SetNumPr(own, paragraph.GetNumPr()?.Lvl);
      }
    };
  },

  /**
   * Runs several commands on the selected paragraphs as one. Whoever records it hears what was asked for by name, which may
   * have been so before.
   */
  FormatParagraphs(change: () => void, asked?: string): boolean {
    return this.edit(historydescription_Document_FormatParagraph, change, asked);
  },

  /** An equation on a line of its own is aligned by itself. */
  AlignParagraphs(alignment: number): boolean {
    const equation = this.getEquationAlone();
    if (equation) {
      if (equation.Get_Align() === alignment) return true;
      return this.edit(historydescription_Document_SetParagraphAlignHotKey, () => equation.Set_Align(alignment));
    }
    return this.FormatParagraphs(() => void this.onTarget('SetParagraphAlign', alignment), 'Jc');
  },

  /** Paragraphs that are aligned so already go back to where their text begins, and those that are there are justified. */
  SwitchAlignment(alignment: number): boolean {
    if (this.getEquationAlone()) return this.AlignParagraphs(alignment);
    const paraPr = this.onTarget('GetCalculatedParaPr');
    if (!paraPr) return false;
    const { Jc, Bidi } = paraPr;
    const start = Bidi ? align_Right : align_Left;
    return this.AlignParagraphs(Jc !== alignment ? alignment : alignment === start ? align_Justify : start);
  },

  /** A document has one distance of its usual tab stops, on slides each paragraph has. */
  SetDefaultTab(size: number): void {
    if (!(size > 0)) return;
    if (!this.IsDocumentEditor())
      for (const paragraph of this.getSelectedParagraphs()) paragraph.SetParagraphDefaultTabSize(size);
    else {
      // The places of all further stops come from it: in whole twips they are the same in the file.
      const next = CorrectMMToTwips(size);
      const { DefaultTab } = this.Settings;
      if (next !== DefaultTab) AddAndExecuteChange(new CChangesDefaultTab(this, DefaultTab, next));
    }
  },

  StepIndent(isIncrease: boolean): boolean {
    return this.FormatParagraphs(() => void this.onTarget('IncreaseDecreaseIndent', isIncrease));
  },

  /**
   * Text gets no look whose fonts are not there. Within a step that has begun nothing waits, since the rest of a script
   * builds on it: the fonts come after it, and then the text is laid out anew.
   */
  whenFontsCame(names: Iterable<string | undefined>, run: () => void): void {
    const known = [...new Set(names)].filter((name) => name !== undefined);
    if (editor?.runWithFonts && !this.IsActionStarted()) {
      editor.runWithFonts(known, run);
      return;
    }
    run();
    let isLater = false;
    editor?.runWithFonts?.(known, () => {
      if (isLater) editor?.onFontsArrived?.();
    });
    isLater = true;
  },

  /** The same for the fonts of paragraph styles. */
  whenStylesCame(ids: readonly (string | null | undefined)[], run: () => void): void {
    const fonts = ids.flatMap((id) => {
      const textPr = this.Styles?.Get_Pr(id, styletype_Paragraph).TextPr;
      textPr?.ReplaceThemeFonts(this.theme.themeElements.fontScheme);
      const { Ascii, HAnsi, EastAsia, CS } = textPr?.RFonts ?? {};
      return [Ascii, HAnsi, EastAsia, CS].map((font) => font?.Name);
    });
    this.whenFontsCame(fonts, run);
  },

  ApplyStyle(name: string): void {
    this.whenStylesCame([this.Styles?.GetStyleIdByName(name)], () =>
      this.edit(historydescription_Document_SetStyle, () => this.SetParagraphStyleByChoice(name), name),
    );
  },

  /**
   * A character style is for text, and a few words of a paragraph take that which is linked with the chosen one. Who
   * chooses the style that the paragraph has wants its text to look so: it loses formatting of its own, and has the number
   * that the style gives.
   */
  SetParagraphStyleByChoice(name: string): void {
    const style = this.getStyleByName(name);
    if (style?.semiHidden && style.unhideWhenUsed) style.SetSemiHidden(undefined);
    const linked = this.textStyleOf(name);
    if (linked) {
      this.onTarget('AddToParagraph', new ParaTextPr({ RStyle: linked }));
      this.setMergeFormatComplexFieldOnApplyTextPr();
    } else if (this.getStyleName(this.getFormattedParagraphs()) === name) {
      this.clearFormattingOfText();
      for (const paragraph of this.getFormattedParagraphs()) paragraph.returnToStyleList();
    } else this.onTarget('SetParagraphStyle', name);
  },

  /** Of the selected text, or of the whole paragraph with the cursor. */
  clearFormattingOfText(): void {
    const paragraph = this.IsSelectionUse() ? null : this.GetCurrentParagraph(true);
    paragraph?.SetApplyToAll(true);
    this.onTarget('ClearParagraphFormatting', false, true);
    paragraph?.SetApplyToAll(false);
  },

  textStyleOf(name: string): string | null {
    const chosen = this.Styles?.GetStyleIdByName(name) ?? null;
    if (this.Styles?.Get(chosen)?.Type === styletype_Character) return chosen;
    const [paragraph, ...others] = this.getSelectedParagraphs();
    if (!paragraph?.Selection.Use || others.length || paragraph.IsSelectionEmpty() || paragraph.IsSelectedAll())
      return null;
    const link = this.Styles?.Get(chosen)?.GetLink();
    const isOneItem = paragraph.Content.filter((item) => !item.IsSelectionEmpty()).length === 1;
    return isOneItem && link && this.Styles?.Get(link)?.Type === styletype_Character ? link : null;
  },

  SetList(description: ListDescription | null): void {
    const levels = description?.Lvl?.map((json) => CNumberingLvl.FromJson(json)) ?? [];
    const fonts = levels.map((level) => level?.GetTextPr().RFonts.Ascii?.Name);
    this.whenFontsCame(description?.Type === 'bullet' ? [...fonts, ...fontsOfBullets] : fonts, () =>
      this.edit(
        historydescription_Document_SetList,
        () => {
          this.NumberingApplicator.Apply(description);
          const labels = this.getTargetContent().getSelectedLabels();
          if (labels) this.getTargetContent().selectLabelsAgain(labels);
        },
        description,
      ),
    );
  },

  SwitchList(kind: 'bullet' | 'number'): void {
    this.SetList({ Type: this.getListKind(this.getFormattedParagraphs()) === kind ? 'remove' : kind });
  },

  // What holds at the cursor

  getSelectedParagraphs(): Paragraph[] {
    const paragraphs: Paragraph[] = [];
    this.GetCurrentParagraph(false, paragraphs);
    return paragraphs;
  },

  /** The kind of list that all paragraphs are in; undefined where they differ. */
  getListKind(paragraphs: readonly Paragraph[]): ListKind | undefined {
    const kindOf = (paragraph: Paragraph): ListKind => {
      const level = paragraph.getNumberingLevel(paragraph.GetNumPr());
      return level ? (level.IsBulleted() ? 'bullet' : 'number') : 'none';
    };
    const kinds = new Set(paragraphs.map(kindOf));
    return kinds.size === 1 ? [...kinds][0] : undefined;
  },

  /** What the first paragraph of its list has in front. */
  getFirstLabel(paragraph: Paragraph): string | undefined {
    const { NumId, Lvl = 0 } = paragraph.GetNumPr() ?? {};
    const num = NumId ? this.GetNumbering().GetNum(NumId) : null;
    return num?.GetText(Lvl, Array(Lvl + 1).fill(1));
  },

  /** The bullet that all paragraphs of drawings have; undefined where they differ. Text of documents has lists instead. */
  getBullet(paragraphs: readonly Paragraph[]): CBullet | undefined {
    const [first, ...others] = paragraphs;
    if (!first || first.bFromDocument) return undefined;
    const bulletOf = (paragraph: Paragraph): CBullet =>
      (paragraph.Get_CompiledPr2(false).ParaPr.Bullet as CBullet | undefined) ?? new CBullet();
    const bullet = bulletOf(first).createDuplicate();
    if (others.some((paragraph) => !bullet.isEqual(bulletOf(paragraph)))) return undefined;
    bullet.FirstTextPr = first.Get_FirstTextPr();
    const color = bullet.bulletColor?.UniColor;
    // Without one it has that of the text.
    if (!color) bullet.bulletColor = undefined;
    (color ?? bullet.FirstTextPr.Unifill)?.check(first.Get_Theme(), first.Get_ColorMap());
    return bullet;
  },

  /**
   * What all of the selected text has in common. Its font, size, weight and language are those that its letters are drawn
   * in: Latin, East Asian and complex scripts have their own.
   */
  getShownTextPr(): CTextPr | null {
    const textPr = this.onTarget('GetCalculatedTextPr');
    // Drawings that are selected as such have no selection in their text.
    if (!textPr || this.getGraphicController(this.CurPage)?.hasDrawings()) return textPr;
    const content: FontContent = {
      IsNumberingSelection: () => this.IsNumberingSelection(),
      IsSelectionUse: () => this.IsSelectionUse(),
      IsSelectionEmpty: () => this.IsSelectionEmpty(),
      GetSelectedParagraphs: () => this.getSelectedParagraphs(),
      GetCurrentParagraph: (isIgnoringSelection) => this.GetCurrentParagraph(isIgnoringSelection),
    };
    new CFontCalculator().Calculate(content, textPr);
    textPr.RFonts.Ascii = textPr.FontFamily;
    return textPr;
  },

  /** The name of the style that all paragraphs have; undefined where they differ. */
  getStyleName(paragraphs: readonly Paragraph[]): string | undefined {
    const ids = new Set(paragraphs.map(({ Pr }) => Pr.PStyle ?? this.Styles?.GetDefaultParagraph()));
    const [id] = ids;
    return ids.size === 1 && id ? (this.Styles?.GetName(id) ?? undefined) : undefined;
  },

  /** The first paragraph of what is selected can begin with a drop cap: it has none yet, nor stands beside one. */
  CanAddDropCap(): boolean {
    const { Selection, CurPos } = this;
    const index = Selection.Use ? Math.min(Selection.StartPos, Selection.EndPos) : CurPos.ContentPos;
    const element = this.getTargetContent() === this ? this.Content[index] : null;
    if (!element?.IsParagraph() || element.GetFramePr()) return false;
    let first: CRunElementBase | undefined;
    (element as Paragraph).CheckRunContent((run) => {
      // What floats beside the text only hangs from it.
      if (!run.IsMathRun()) first = run.Content.find((one) => !one.IsDrawing() || one.IsInline());
      return first !== undefined;
    });
    return first?.IsText() === true && !this.Content[index - 1]?.GetFramePr()?.DropCap;
  },

  getFormatting(): kwe_CTextProp {
    const textPr = this.getShownTextPr();
    const paraPr = this.onTarget('GetCalculatedParaPr');
    const paragraphs = withoutReachedEnd(this.getSelectedParagraphs());
    const record = paraPr ? paragraphRecordOf(paraPr, this) : new kwe_CParagraphProperty();
    if (textPr) addTextEffects(record, textPr);
    record.DefaultTab ??= this.GetDefaultTab();
    // A level that some of them have is not that of all.
    if (paragraphs.every((paragraph) => paragraph.GetOutlineLvl() === undefined)) record.OutlineLvl = bodyTextLevel;
    const align = this.getEquationAlone()?.Get_Align();
    // A group of lines is centred as a whole.
    if (align !== undefined) record.Jc = align === align_Justify ? align_Center : align;
    record.ListKind = this.getListKind(paragraphs);
    record.ListLabel = paragraphs[0] && this.getFirstLabel(paragraphs[0]);
    record.Bullet = this.getBullet(paragraphs);
    // Words can look as a paragraph of another style does.
    const likeStyle = textPr?.RStyle && this.Styles?.Get(textPr.RStyle)?.GetLink();
    record.StyleName = (likeStyle && this.Styles?.GetName(likeStyle)) || this.getStyleName(paragraphs);
    if (this.IsDocumentEditor()) {
      const info = this.onTarget('GetSelectedElementsInfo', new CSelectedElementsInfo({ CheckAllSelection: true }));
      record.CanAddDropCap = this.CanAddDropCap();
      record.CanAddImage = info.GetMath() === null;
      record.CanEditBlockCC = info.CanEditBlockSdts();
      record.CanDeleteBlockCC = info.CanDeleteBlockSdts();
      record.CanEditInlineCC = info.CanEditInlineSdts();
      record.CanDeleteInlineCC = info.CanDeleteInlineSdts();
    }
    return new kwe_CTextProp(textPr ? textRecordOf(textPr, this) : new kwe_CTextPr(), record);
  },
});

/** Slides and sheets keep the colours of text as those of drawings: other ones would not be saved. */
function withDrawingColors({ Color, HighLight, ...others }: Partial<CTextPr>): Record<string, unknown> {
  const Unifill = others.Unifill?.createDuplicate();
  Unifill?.convertToPPTXMods();
  const look: Record<string, unknown> = { ...others, ...(Unifill && { Unifill }) };
  if (Color && !Unifill) look['Unifill'] = Color.Auto ? null : CreateSolidFillRGB(Color.r, Color.g, Color.b);
  if (HighLight === highlight_None) look['HighlightColor'] = null;
  else if (HighLight) look['HighlightColor'] = CreateUniColorRGB(HighLight.r, HighLight.g, HighLight.b);
  return look;
}

/** The text formatting that a record of the interface asks for. */
export function textColor(color: Parameters<CTextPr['SetKweColor']>[0]): Partial<CTextPr> {
  const textPr = new CTextPr();
  textPr.SetKweColor(color);
  const { Color, Unifill } = textPr;
  return Color ? { Color } : Unifill ? { Unifill } : {};
}
