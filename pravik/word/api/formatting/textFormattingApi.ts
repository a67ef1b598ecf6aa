import { highlight_None } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CFont, FontPickerByCharacter } from '../../../common/fonts/selection/FontPickerByCharacter.ts';
import {
  CorrectUniColor,
  CreateKweColor,
  CreateKweColorByIndex,
  type kwe_CColor,
} from '../../../common/format/interface/kwe_CColor.ts';
import { CDocumentColor } from '../../../common/formatting/CDocumentColor.ts';
import { CLang } from '../../../common/formatting/text/CLang.ts';
import { CRFonts } from '../../../common/formatting/text/CRFonts.ts';
import type { CDocument } from '../../document/CDocument.ts';
import { textColor } from '../../document/commands/documentFormatting.ts';
import type { kwe_CTextProp } from '../../interface/paragraphRecords.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

/** The palette has ten theme colours, each with itself and five shades. */
const paletteSize = 60;
const textEditor = 1;

/** Formatting of the selected text, or of what is typed next. */
export const textFormattingApi = methodsOf<kwe_docs_api>()({
  runWithFonts(names: readonly string[], run: () => void): void {
    FontPickerByCharacter.extendFonts(names.map((name) => new CFont(name)));
    this.whenFontsAreThere(run);
  },

  /** Shows digits in the signs of `c_oNumeralType`. What the text holds stays. */
  kwe_setNumeralType(type: number): void {
    this.numeralType = type;
    const { logicDocument: document } = this;
    if (!document) return;
    this.showDigitsOf(document);
    FontPickerByCharacter.loadFonts(null, () => this.onFontsArrived());
  },
  showDigitsOf(document: CDocument): void {
    document.NumeralType = this.numeralType;
    if (document.isHindiNumerals()) FontPickerByCharacter.getFontsByString('٠١٢٣٤٥٦٧٨٩');
  },

  /** Whether anything has text that could be formatted. */
  kwe_canFormatText(): boolean {
    return true;
  },
  /** Whether anything has a look that others could get, too: drawings without a text have one. */
  kwe_canPickFormatting(): boolean {
    return true;
  },

  /** What holds at the cursor. */
  get_TextProps(): kwe_CTextProp | null {
    return this.logicDocument?.getFormatting() ?? null;
  },

  /** The text takes the font once that has come. East Asian letters keep theirs. */
  put_TextPrFontName(name: string): void {
    this.runWithFonts([name], () => this.logicDocument?.FormatText({ RFonts: CRFonts.chosen(name) }));
  },
  put_TextPrFontSize(points: number): void {
    this.logicDocument?.FormatText({ FontSize: points });
  },
  put_TextPrBold(isOn: boolean): void {
    this.logicDocument?.FormatText({ Bold: isOn });
  },
  put_TextPrItalic(isOn: boolean): void {
    this.logicDocument?.FormatText({ Italic: isOn });
  },
  put_TextPrUnderline(isOn: boolean): void {
    this.logicDocument?.FormatText({ Underline: isOn });
  },
  put_TextPrStrikeout(isOn: boolean): void {
    this.logicDocument?.FormatText({ Strikeout: isOn, DStrikeout: false });
  },
  /** Raises the text, lowers it or puts it back on its line: a `vertalign_` number. */
  put_TextPrBaseline(place: number): void {
    this.logicDocument?.FormatText({ VertAlign: place });
  },
  put_TextPrColor(color: kwe_CColor): void {
    this.logicDocument?.FormatText(textColor(color));
  },
  /** The number of the text's language, for hyphens and spelling. */
  put_TextPrLang(language: number): void {
    const lang = new CLang();
    lang.choose(language);
    this.logicDocument?.FormatText({ Lang: lang });
  },
  FontSizeIn(): void {
    this.logicDocument?.StepFontSize(true);
  },
  FontSizeOut(): void {
    this.logicDocument?.StepFontSize(false);
  },
  ClearFormatting(): void {
    this.logicDocument?.ClearFormatting();
  },

  /** Takes the marker into the hand or puts it back. Without a colour it wipes marks out. */
  SetMarkerFormat(isOn: boolean, hasColor = false, r = 0, g = 0, b = 0): void {
    this.brush.setMarker(isOn ? (hasColor ? new CDocumentColor(r, g, b) : highlight_None) : null);
  },
  /** Picks the formatting at the cursor up for other text: a `c_oKweFormatPainterState`. */
  SetPaintFormat(state: number): void {
    this.brush.setPainter(state);
  },

  // What there is to choose from

  /** The colours of the document's theme, in the order of the palette. */
  kwe_getThemeColors(): kwe_CColor[] {
    return Array.from({ length: paletteSize }, (_, place) =>
      CreateKweColor(CorrectUniColor(CreateKweColorByIndex(place), null, textEditor)),
    );
  },
});
