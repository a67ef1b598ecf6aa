/*
 * Applies formatting from the interface to the selected paragraphs and gives the interface samples
 * to choose from. Records are first translated into the document's own borders, shades and text
 * properties and then handed to the document, often through onTarget inside FormatParagraphs. In a
 * record, an undefined field leaves the text as it is, while false and 0 are values to apply.
 * Showing the marks that do not print concerns the view instead: it may take a new layout and a
 * font before the pages look right.
 */
import { styletype_Paragraph } from '../../../common/base/codes/binary/documentProperties.ts';
import { border_None, border_Single } from '../../../common/base/codes/borders.ts';
import { c_oKweColor } from '../../../common/base/codes/drawing.ts';
import {
  c_oKweShd,
  vertalign_Baseline,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { FontPickerByCharacter } from '../../../common/fonts/selection/FontPickerByCharacter.ts';
import type { kwe_CColor } from '../../../common/format/interface/kwe_CColor.ts';
import { CDocumentBorder } from '../../../common/formatting/CDocumentBorder.ts';
import { CDocumentColor } from '../../../common/formatting/CDocumentColor.ts';
import type { PlainShd } from '../../../common/formatting/CDocumentShd.ts';
import { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { ParaTextPr } from '../../../common/formatting/text/ParaTextPr.ts';
import type { CDocument } from '../../document/CDocument.ts';
import { textColor } from '../../document/commands/documentFormatting.ts';
import type { ParagraphBorders } from '../../document/elementFormatting.ts';
import { docpostype_Content, docpostype_Endnotes, docpostype_Footnotes } from '../../document/elementTypes.ts';
import { textRecordOf } from '../../interface/formattingState.ts';
import type { kwe_CParagraphProperty, kwe_CTextBorder, kwe_CTextProp } from '../../interface/paragraphRecords.ts';
import type { kwe_CTextPr } from '../../interface/textRecords.ts';
import { GetNumberingObjectByDeprecatedTypes } from '../../numbering/listDescriptions.ts';
import { fontOfMarks } from '../../run/elements/drawMarkLine.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

/** A style to choose, with the look of its text. */
export interface StyleSample {
  name: string;
  textPr: kwe_CTextPr;
}

/**
 * Stands in for a missing uiPriority when styles are sorted.
 */
const lastPriority = 99;
/**
 * The keys of a border record that paraApply passes on.
 */
const sides = ['Left', 'Top', 'Right', 'Bottom', 'Between'] as const;

export function borderFrom(record: kwe_CTextBorder): CDocumentBorder {
  const border = new CDocumentBorder();
  // A record without a Value means no line, whatever its Kind says; a Value without a Kind means a
  // single line.
  border.setValue(record.Value ? (record.Kind ?? border_Single) : border_None);
  // Size and Space keep what a new border has unless the record sets them; 0 counts as set.
  if (record.Size !== undefined) border.Size = record.Size;
  if (record.Space !== undefined) border.Space = record.Space;
  const { Color, Unifill } = record.Color ? textColor(record.Color) : {};
  if (Color) border.Color = Color;
  if (Unifill) border.Unifill = Unifill;
  return border;
}

/** What is chosen among the colours of the theme changes with it. */
export const shadingFrom = (color: kwe_CColor | null): PlainShd => ({
  Value: color ? c_oKweShd.Clear : c_oKweShd.Nil,
  Color: new CDocumentColor(0, 0, 0, true),
  Fill: color ? new CDocumentColor(color.r, color.g, color.b) : undefined,
  ThemeFill: color?.type === c_oKweColor.COLOR_TYPE_SCHEME ? textColor(color).Unifill : undefined,
});

/** The fields of a record that are set. */
const given = <T extends object>(record: T): Partial<T> =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as Partial<T>;

function applyTextEffects(document: CDocument, record: kwe_CParagraphProperty): void {
  const { Strikeout, DStrikeout, Superscript, Subscript, SmallCaps, AllCaps, TextSpacing, Position } = record;
  // Either field, even when false, decides the vertical place. Superscript false alone gives the
  // baseline, which takes raised letters down again; both undefined leave it alone; both true give
  // superscript.
  const isMoved = Superscript !== undefined || Subscript !== undefined;
  // Dropping undefined fields matters here: what stays in the object is applied, so false switches
  // an effect off.
  const effects = given({
    Strikeout,
    DStrikeout,
    SmallCaps,
    Caps: AllCaps,
    VertAlign: isMoved
      ? Superscript
        ? vertalign_SuperScript
        : Subscript
          ? vertalign_SubScript
          : vertalign_Baseline
      : undefined,
    Spacing: TextSpacing,
    Position,
  });
  // A record without text effects must not reach AddToParagraph with empty properties.
  if (!Object.keys(effects).length) return;
  document.onTarget('AddToParagraph', new ParaTextPr(effects));
  document.setMergeFormatComplexFieldOnApplyTextPr();
}

/** Shows a sample with font effects, in the font of the text at the cursor, in an element of the page. */
export function drawTextSample(elementId: string, record: kwe_CParagraphProperty, text: kwe_CTextProp | null): void {
  // Here document is the page in the browser, not a CDocument.
  const place = document.getElementById(elementId);
  if (!place) return;
  const { Strikeout, DStrikeout, Superscript, Subscript, SmallCaps, AllCaps } = record;
  const sample = document.createElement('span');
  sample.textContent = 'Hello World';
  sample.style.fontFamily = text?.get_TextPr().get_FontFamily()?.get_Name() ?? '';
  // A double line wins over a single one when both are set.
  sample.style.textDecoration = DStrikeout ? 'line-through double' : Strikeout ? 'line-through' : '';
  sample.style.fontVariant = SmallCaps ? 'small-caps' : '';
  sample.style.textTransform = AllCaps ? 'uppercase' : '';
  if (Superscript || Subscript)
    Object.assign(sample.style, { verticalAlign: Superscript ? 'super' : 'sub', fontSize: '0.65em' });
  // Takes the place of the earlier sample, so repeated calls do not pile up.
  place.replaceChildren(sample);
}

/** Formatting of the selected paragraphs. */
export const paragraphFormattingApi = methodsOf<kwe_docs_api>()({
  /** An `align_` number. */
  put_PrAlign(alignment: number): void {
    this.logicDocument?.AlignParagraphs(alignment);
  },
  /** The rule says whether the value counts lines or is a length. */
  put_PrLineSpacing(rule: number, value: number): void {
    const document = this.logicDocument;
    // Runs as the callback of FormatParagraphs, like the other direct changes of paragraphs here;
    // void drops the result of onTarget.
    document?.FormatParagraphs(() => void document.onTarget('SetParagraphSpacing', { LineRule: rule, Line: value }));
  },
  IncreaseIndent(): void {
    this.logicDocument?.StepIndent(true);
  },
  DecreaseIndent(): void {
    this.logicDocument?.StepIndent(false);
  },
  /** 0 for bullets, 1 for numbers, 2 for lists of several levels; then the place among those, or -1 for no list. */
  put_ListType(type: number, subtype: number): void {
    this.logicDocument?.SetList(GetNumberingObjectByDeprecatedTypes(type, subtype));
  },
  put_Style(name: string): void {
    this.logicDocument?.ApplyStyle(name);
  },
  put_ParagraphShade(color: kwe_CColor | null): void {
    const document = this.logicDocument;
    document?.FormatParagraphs(() => void document.onTarget('SetParagraphShd', shadingFrom(color)));
  },

  /** Whether a page, or a section, can end at the cursor. */
  kwe_canAddBreak(isOfSection = false): boolean {
    const place = this.logicDocument?.GetDocPosType();
    // A section can end only in the main content, while a page break is refused just in footnotes
    // and endnotes.
    return isOfSection ? place === docpostype_Content : place !== docpostype_Footnotes && place !== docpostype_Endnotes;
  },
  put_AddPageBreak(): void {
    this.logicDocument?.addPageBreak();
  },
  put_AddColumnBreak(): void {
    this.logicDocument?.addColumnBreak();
  },
  /** Shows what does not print: the ends of paragraphs, blanks and tabs, and hidden text. */
  put_ShowParaMarks(isShown: boolean): void {
    // The same state again costs neither an event nor a new layout.
    if (this.ShowParaMarks === isShown) return;
    this.ShowParaMarks = isShown;
    this.areMarksForSearch = false;
    this.sendEvent('kwe_onShowParaMarks', isShown);
    // Comes before the drawing, since hidden text that appears or goes away moves what follows it.
    this.layHiddenText();
    const draw = (): void => {
      this.logicDocument?.SectionEndMark.clear();
      this.logicDocument?.Redraw(-1, -1);
    };
    // Draws at once without waiting for the font of the marks. If that still has to be loaded,
    // draw runs a second time as the callback of loadFonts.
    draw();
    if (!isShown) return;
    FontPickerByCharacter.NeedFont(fontOfMarks, 0);
    if (FontPickerByCharacter.checkTextLight([])) FontPickerByCharacter.loadFonts(null, draw);
  },

  layHiddenText(): void {
    const { logicDocument: document } = this;
    // Asks the compiled properties of the run rather than its own Pr.
    const isVanished = (run: ParaRun): boolean => run.Get_CompiledPr(false).Vanish === true;
    // Without a hidden run in any text the marks take no new layout, so the method ends here. The
    // search stops at the first text that has one.
    if (!document?.getAllTexts().some((text) => text.CheckRunContent((run) => isVanished(run as ParaRun)))) return;
    // What was found stands where it stood.
    document.SearchEngine.ClearOnRecalc = false;
    // Has to stand between the two settings of ClearOnRecalc: the flag is off just for this call,
    // so that the new layout does not drop the search results, and is on again for later ones.
    this.onFontsArrived();
    document.SearchEngine.ClearOnRecalc = true;
    document.DocumentOutline.UpdateAll();
  },

  /** Applies what is set in a record. */
  paraApply(record: kwe_CParagraphProperty): void {
    const document = this.logicDocument;
    // All changes of one record are made inside a single FormatParagraphs call.
    document?.FormatParagraphs(() => {
      const { Jc, KeepLines, KeepNext, PageBreakBefore, WidowControl, ContextualSpacing, RtlDirection } = record;
      // Only the indents that are set are passed on, so changing the left one does not touch the
      // first line.
      if (record.Ind) document.onTarget('SetParagraphIndent', given(record.Ind));
      const spacing = record.Spacing && given(record.Spacing);
      // A Spacing record whose fields are all undefined is skipped.
      if (spacing && Object.keys(spacing).length) document.onTarget('SetParagraphSpacing', spacing);
      if (RtlDirection !== undefined) document.onTarget('SetParagraphBidi', RtlDirection);
      // The comparison with undefined, here and below, lets 0 and false through: KeepNext false
      // switches the property off, where a test for truth would ignore it.
      if (Jc !== undefined) document.onTarget('SetParagraphAlign', Jc);
      if (KeepLines !== undefined) document.onTarget('SetParagraphKeepLines', KeepLines);
      if (KeepNext !== undefined) document.onTarget('SetParagraphKeepNext', KeepNext);
      if (PageBreakBefore !== undefined) document.onTarget('SetParagraphPageBreakBefore', PageBreakBefore);
      if (WidowControl !== undefined) document.onTarget('SetParagraphWidowControl', WidowControl);
      if (ContextualSpacing !== undefined) document.onTarget('SetParagraphContextualSpacing', ContextualSpacing);
      // Null is a value of its own here: it takes the shade away, as shadingFrom turns it into
      // Nil.
      if (record.Shade !== undefined) document.onTarget('SetParagraphShd', shadingFrom(record.Shade));
      if (record.Brd) {
        const borders: ParagraphBorders = {};
        for (const side of sides) {
          const border = record.Brd[side];
          // A side that the record does not name is left out of the object, not set to an empty
          // border.
          if (border) borders[side] = borderFrom(border);
        }
        document.onTarget('SetParagraphBorders', borders);
      }
      // Set on the document, not on the selected paragraphs.
      if (record.DefaultTab !== undefined) document.SetDefaultTab(record.DefaultTab);
      // These three have no onTarget command here and are set on each formatted paragraph in turn.
      for (const paragraph of document.getFormattedParagraphs()) {
        if (record.OutlineLvl !== undefined) paragraph.SetOutlineLvl(record.OutlineLvl);
        if (record.Tabs) paragraph.ChangeTabs(record.Tabs);
        if (record.Bullet) paragraph.ChangeBullet(record.Bullet);
      }
      // Works on the target of the document as a whole, so it stands outside the loop over
      // paragraphs.
      applyTextEffects(document, record);
    });
  },

  /** Shows a sample with the font effects of a record in an element of the page. */
  SetDrawImagePlaceParagraph(elementId: string, record: kwe_CParagraphProperty): void {
    // The text properties at the cursor supply only the font; the effects come from the record.
    drawTextSample(elementId, record, this.get_TextProps());
  },

  /** The paragraph styles that the document shows, the most important first. */
  kwe_getParagraphStyles(): StyleSample[] {
    const document = this.logicDocument;
    const styles = document?.Styles;
    if (!document || !styles) return [];
    // Styles of other types, and those that isListed turns down, are left out.
    const shown = Object.entries(styles.Style).filter(
      ([, style]) => style.GetType() === styletype_Paragraph && styles.isListed(style),
    );
    // Lower numbers come first: priorities 9, none and 0 end up as 0, 9 and none, which counts as
    // 99. Equal ones keep their order in the document, because the sort is stable. It works on the
    // filtered copy, not on the styles.
    return shown
      .sort(([, first], [, second]) => (first.uiPriority ?? lastPriority) - (second.uiPriority ?? lastPriority))
      .map(([id, style]) => {
        // Starts from new properties, so that the theme fonts are replaced in these and not in the
        // object that Get_Pr returns.
        const textPr = new CTextPr();
        textPr.Merge(styles.Get_Pr(id, styletype_Paragraph).TextPr);
        // Has to come before textRecordOf, so that the record names real fonts and not places in
        // the theme.
        textPr.ReplaceThemeFonts(document.theme.themeElements.fontScheme);
        return { name: style.GetName() ?? '', textPr: textRecordOf(textPr, document) };
      });
  },
});
