/*
 * Reads how elements of pasted HTML look and turns that into text properties, shades, borders and
 * picture sizes. Values come mostly from the computed style. For text, font, size, weight and
 * colour are compared with a usual style, so that what the browser adds by itself is not taken for
 * formatting; then the elements around are walked for what they pass on. Text looks are kept per
 * node on the processor, and borders read from text per text. Slides and documents take colours in
 * different fields, hence the many branches on isPresentation.
 */
import { border_None, border_Single } from '../../../common/base/codes/borders.ts';
import { c_oKweShd, vertalign_SubScript, vertalign_SuperScript } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { g_dKoef_pix_to_mm } from '../../../common/base/units.ts';
import { CreateUniColorRGB } from '../../../common/format/colors/CUniColor.ts';
import { CreateSolidFillRGB } from '../../../common/format/fills/createFill.ts';
import { CDocumentBorder } from '../../../common/formatting/CDocumentBorder.ts';
import { CDocumentColor } from '../../../common/formatting/CDocumentColor.ts';
import { CDocumentShd } from '../../../common/formatting/CDocumentShd.ts';
import { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { PasteProcessor } from '../PasteProcessor.ts';
import { _ParseColor, fontOf, isSaid, valueToMm } from './cssValues.ts';

/** Elements that give text a look by themselves. */
const formatting =
  'b,strong,i,em,u,s,strike,del,ins,sub,sup,font,code,pre,kbd,mark,small,big,table,img,ul,ol,blockquote,center,hr';

/** Elements that somebody has given a look. */
const saidFormatting = 'h1,h2,h3,h4,h5,h6,[class],[style],[href]';

/**
 * Computed weights are numbers: "bold" is 700 and normal text 400, so semi-bold text of 600 counts
 * as bold.
 */
const boldWeight = 600;
/**
 * An inch has 96 CSS pixels and 72 points, so 16 pixels are 12 points.
 */
const pointsPerPixel = 0.75;
const mostPoints = 300;

/** How elements look, as far as documents can look so. */
export const htmlLook = methodsOf<PasteProcessor>()({
  // The body's own class or style does not count, nor does that of a node to be skipped; what
  // stands within them does. Elements such as "b" pass here, and isOnlyText looks for them
  // separately.
  _CheckIsPlainText(node: Element, isSkippingNode = false): boolean {
    if (!isSkippingNode && !/^body$/i.test(node.nodeName) && node.matches(saidFormatting)) return false;
    return !node.querySelector(saidFormatting);
  },

  /** HTML of nothing but text: it takes the formatting of the place that it comes to. */
  isOnlyText(body: Element): boolean {
    // "<p>x</p>" is only text, while "<p><b>x</b></p>" and "<p class="a">x</p>" are not.
    return this._CheckIsPlainText(body) && !body.querySelector(formatting);
  },

  // A document without a window has no computed styles, so callers must be ready for null.
  _getComputedStyle(node: Element): CSSStyleDeclaration | null {
    return node.ownerDocument.defaultView?.getComputedStyle(node) ?? null;
  },

  // The computed value goes first. The attributes of the element are a fallback for a few
  // properties, and the empty text stands for no answer.
  _getStyle(node: Element, computed: CSSStyleDeclaration | null, name: string): string {
    const value = computed?.getPropertyValue(name);
    if (value) return value;
    const { style } = node as HTMLElement;
    if (name === 'font-family') return style?.fontFamily ?? '';
    if (name === 'font-weight') return style?.fontWeight ?? '';
    if (name !== 'background-color') return '';
    return style?.backgroundColor || (/^td$/i.test(node.nodeName) ? (node.getAttribute('bgcolor') ?? '') : '');
  },

  /** What an element is compared with: only what differs is formatting. */
  usualStyle(node: Element): CSSStyleDeclaration | null {
    // A heading is large and bold by the browser's own rules. Comparing its text with the heading
    // itself keeps that out of the text properties; a heading with a style attribute is compared
    // with the root, so its look counts.
    const heading = this.hasStyleSheets ? null : node.closest('h1,h2,h3,h4,h5,h6');
    return this._getComputedStyle(
      heading && !heading.hasAttribute('style') ? heading : node.ownerDocument.documentElement,
    );
  },

  // The result is shared: a later call for the same node answers the same object, so changing it
  // changes the look for other users of that node.
  _read_rPr(node: Element): CTextPr {
    const known = this.looks.get(node);
    if (known) return known;
    const textPr = new CTextPr();
    this.looks.set(node, textPr);
    const computed = this._getComputedStyle(node);
    if (!computed) return textPr;
    const usual = this.usualStyle(node);
    // With style sheets any value counts as meant. Otherwise it has to differ from the usual one,
    // or be written on the element or one around it, which also catches a style that happens to
    // equal the usual.
    const differs = (name: string): boolean =>
      this.hasStyleSheets || computed.getPropertyValue(name) !== usual?.getPropertyValue(name) || isSaid(node, name);
    const family = differs('font-family') ? fontOf(this._getStyle(node, computed, 'font-family')) : null;
    if (family) textPr.RFonts.SetAll(family);
    // Rounded to half points: 15 pixels are 11.25 points, doubled 22.5, rounded 23, and so 11.5.
    const size = Math.round(Number.parseFloat(computed.fontSize) * pointsPerPixel * 2) / 2;
    // Columns are as wide as the page shows their text, which slides have larger.
    const isSized = differs('font-size') || (this.isPresentation && node.closest('td,th') !== null);
    if (isSized && size > 0) textPr.FontSize = textPr.FontSizeCS = Math.min(size, mostPoints);
    const isBold = Number(this._getStyle(node, computed, 'font-weight')) >= boldWeight;
    // Headings are bold here unless they say otherwise; slides have no style that makes them so.
    const isHeading = node.closest('h1,h2,h3,h4,h5,h6') !== null;
    const isSaying = differs('font-weight') || (isHeading && this.isPresentation);
    // A heading that is not bold gets an explicit false, as its style would make it bold
    // otherwise. Ordinary text that is not bold gets no value.
    if (isSaying && (isBold || isHeading)) textPr.Bold = isBold;
    if (/italic|oblique/.test(computed.fontStyle)) textPr.Italic = true;
    if (computed.fontVariantCaps === 'small-caps') textPr.SmallCaps = true;
    if (computed.textTransform === 'uppercase') textPr.Caps = true;
    // "normal" is no length and gives undefined, so it sets nothing, and neither does a spacing of
    // 0.
    const spacing = valueToMm(computed.letterSpacing);
    if (spacing) textPr.Spacing = spacing;
    const color = _ParseColor(computed.color);
    // Black is what text has anyway, so it is passed on only where it differs from the usual
    // colour or is asked for.
    if (color && (color.r || color.g || color.b || differs('color'))) this.setTextColor(textPr, color);
    // Has to follow the size above, since raised and lowered letters replace it with that of the
    // text around them.
    this.readSurroundings(node, textPr);
    return textPr;
  },

  setTextColor(textPr: CTextPr, { r, g, b }: { r: number; g: number; b: number }): void {
    // Documents leave black unset, while slides get it as a fill like other colours.
    if (!this.isPresentation && r === 0 && g === 0 && b === 0) return;
    if (this.isPresentation) textPr.Unifill = CreateSolidFillRGB(r, g, b);
    else textPr.Color = new CDocumentColor(r, g, b);
  },

  /**
   * Lines, a ground and a shift of the letters hold for all that stands in an element, though nothing in it says so. Those of a
   * paragraph or a cell are its own, but for the lines.
   */
  readSurroundings(node: Element, textPr: CTextPr): void {
    // Goes up from the node to the root. Once a block is reached, that block and what is above it
    // add only underlines and strikeouts; the ground and the shift count from inline elements
    // alone.
    let isInBlock = false;
    for (let one: Element | null = node; one; one = one.parentElement) {
      const computed = this._getComputedStyle(one);
      if (!computed) return;
      const line = computed.textDecorationLine;
      if (line.includes('underline')) textPr.Underline = true;
      if (line.includes('line-through')) textPr.Strikeout = true;
      isInBlock ||= this._IsBlockElem(one);
      if (isInBlock) continue;
      if (computed.verticalAlign === 'super') textPr.VertAlign ??= vertalign_SuperScript;
      if (computed.verticalAlign === 'sub') textPr.VertAlign ??= vertalign_SubScript;
      // The size of such letters is that of the text around them.
      if (/^su[bp]$/i.test(one.nodeName) && one.parentElement) {
        // The browser shows these letters smaller, and the vertical alignment already makes them
        // so here. Keeping its size would shrink them twice. If the parent has no size of its own,
        // this one is cleared too.
        const { FontSize } = this._read_rPr(one.parentElement);
        textPr.FontSize = textPr.FontSizeCS = FontSize;
      }
      const ground = _ParseColor(this._getStyle(one, computed, 'background-color'));
      // White counts as no ground. As the walk goes outwards, the first other colour found is the
      // innermost one, and it stays.
      const isWhite = ground?.r === 255 && ground.g === 255 && ground.b === 255;
      if (!ground || isWhite || textPr.Shd || textPr.HighlightColor) continue;
      if (this.isPresentation) textPr.HighlightColor = CreateUniColorRGB(ground.r, ground.g, ground.b);
      else textPr.Shd = this.shadeOf(ground);
    }
  },

  shadeOf({ r, g, b }: { r: number; g: number; b: number }): CDocumentShd {
    const shade = new CDocumentShd();
    // With a clear pattern the fill is the colour that shows, and the automatic colour is that of
    // the pattern.
    shade.Set_FromObject({ Value: c_oKweShd.Clear, Color: { r: 0, g: 0, b: 0, Auto: true }, Fill: { r, g, b } });
    if (this.isPresentation) shade.Unifill = CreateSolidFillRGB(r, g, b);
    return shade;
  },

  // Borders

  _ExecuteBorder(
    computed: CSSStyleDeclaration | null,
    node: HTMLElement,
    side: 'left' | 'top' | 'right' | 'bottom',
    capital: 'Left' | 'Top' | 'Right' | 'Bottom',
    isAlways = false,
    isFill = false,
  ): CDocumentBorder | null {
    const kind = this._getStyle(node, computed, `border-${side}-style`);
    // Null means that nothing could be read; with isAlways the caller gets an untouched border
    // instead. That differs from a border found to be none, which is returned below with its value
    // set.
    if (!computed) return isAlways ? new CDocumentBorder() : null;
    const border = new CDocumentBorder();
    border.Value = kind === 'none' || kind === 'hidden' || kind === '' ? border_None : border_Single;
    // Without a line, width and colour mean nothing and stay unset.
    if (border.IsNone()) return border;
    const width = node.style?.[`border${capital}Width`] || this._getStyle(node, computed, `border-${side}-width`);
    border.Size = valueToMm(width);
    const color = _ParseColor(this._getStyle(node, computed, `border-${side}-color`));
    if (color && isFill) border.Unifill = CreateSolidFillRGB(color.r, color.g, color.b);
    else if (color) border.Color = new CDocumentColor(color.r, color.g, color.b);
    return border;
  },

  /** Reads a border that the browser does not lay out itself. */
  _ExecuteParagraphBorder(text: string): CDocumentBorder {
    let border = this.oBorderCache[text];
    if (!border) {
      const element = document.createElement('div');
      element.setAttribute('style', `border-left:${text}`);
      // The element must stand in the page for the browser to compute its style. It is there only
      // for the one reading, and the result is kept under the text.
      document.body.append(element);
      border = this._ExecuteBorder(getComputedStyle(element), element, 'left', 'Left', true) ?? new CDocumentBorder();
      element.remove();
      this.oBorderCache[text] = border;
    }
    // A copy, so that changes to one paragraph's border reach neither the kept one nor other
    // paragraphs.
    return border.Copy();
  },

  // Pictures

  _getImgSize(image: HTMLImageElement): { width: number; height: number } {
    // Takes the leading whole number: "120px" gives 120, while "auto" and a missing value give 0,
    // which stands for unknown.
    const whole = (value: string | null): number => Number.parseInt(value ?? '', 10) || 0;
    let width = whole(image.getAttribute('width'));
    let height = whole(image.getAttribute('height'));
    // The attributes go first, and the computed style fills in only a side they lack.
    if (!width || !height) {
      const computed = this._getComputedStyle(image);
      width ||= whole(computed?.width ?? null);
      height ||= whole(computed?.height ?? null);
    }
    if (!width || !height) {
      width ||= height || image.offsetWidth || image.naturalWidth;
      height ||= width || image.offsetHeight || image.naturalHeight;
    }
    const { defaultImgWidth, defaultImgHeight } = this;
    // A side that is still 0 falls back to the default, which is in millimetres already and so
    // isn't converted.
    return {
      width: width * g_dKoef_pix_to_mm || defaultImgWidth,
      height: height * g_dKoef_pix_to_mm || defaultImgHeight,
    };
  },

  // Shrinks to the room there is and keeps the proportions, but never enlarges. In a room of 160
  // by 100, a picture of 320 by 100 gets the scale min(0.5, 1) and becomes 160 by 50. On slides
  // the room is four fifths of the first page.
  fitPictureSizeToPage(width: number, height: number): { nWidth: number; nHeight: number } {
    const [page] = this.oLogicDocument.Pages;
    const room = this.isPresentation && page ? { W: page.Width * 0.8, H: page.Height * 0.8 } : this.columnSize();
    // A room without width or height would give a scale of 0, so the picture then keeps its size.
    const isLarger = room.W > 0 && room.H > 0 && (width > room.W || height > room.H);
    const scale = isLarger ? Math.min(room.W / width, room.H / height) : 1;
    return { nWidth: width * scale, nHeight: height * scale };
  },
});
