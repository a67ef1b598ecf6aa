/*
 * Holds page size, margins and gutter of a section as one record for the interface. The
 * constructor reads them once, most from the section and two from the document; after that the
 * record has no tie to either, and its setters change nothing but the record. A value is either
 * known or undefined, and undefined is also what a setter may put back to leave a property out.
 */
import type { SectPr } from './SectPr.ts';
import type { SectionDocument } from './sectionServices.ts';

type Length = number | undefined;
type Flag = boolean | undefined;

/** The page of a section as the interface sees it. What is absent stays as it is when the record comes back. */
export class CDocumentSectionProps {
  W: Length;
  H: Length;
  Orient: number | undefined;
  Left: Length;
  Top: Length;
  Right: Length;
  Bottom: Length;
  Header: Length;
  Footer: Length;
  Gutter: Length;
  GutterRTL: Flag;
  GutterAtTop: Flag;
  MirrorMargins: Flag;

  /**
   * Without a section its eleven properties are undefined, not null, because optional chaining
   * turns both null and undefined into undefined. A record made without arguments is therefore
   * empty, and the interface can fill in just the properties it means to change.
   */
  constructor(section?: SectPr | null, logicDocument?: SectionDocument | null) {
    this.W = section?.GetPageWidth();
    this.H = section?.GetPageHeight();
    this.Orient = section?.GetOrientation();
    this.Left = section?.GetPageMarginLeft();
    this.Top = section?.GetPageMarginTop();
    this.Right = section?.GetPageMarginRight();
    this.Bottom = section?.GetPageMarginBottom();
    this.Header = section?.GetPageMarginHeader();
    this.Footer = section?.GetPageMarginFooter();
    this.Gutter = section?.GetGutter();
    this.GutterRTL = section?.IsGutterRTL();
    // The place of the gutter at the top and the mirroring of margins hold for the whole document,
    // so they come from there and not from the section. Given a section but no document, these two
    // stay undefined while the rest is filled.
    this.GutterAtTop = logicDocument?.IsGutterAtTop();
    this.MirrorMargins = logicDocument?.IsMirrorMargins();
  }

  get_W(): Length {
    return this.W;
  }
  put_W(width: Length): void {
    this.W = width;
  }
  get_H(): Length {
    return this.H;
  }
  put_H(height: Length): void {
    this.H = height;
  }
  get_Orientation(): number | undefined {
    return this.Orient;
  }
  put_Orientation(orientation: number | undefined): void {
    this.Orient = orientation;
  }
  get_LeftMargin(): Length {
    return this.Left;
  }
  put_LeftMargin(margin: Length): void {
    this.Left = margin;
  }
  get_TopMargin(): Length {
    return this.Top;
  }
  put_TopMargin(margin: Length): void {
    this.Top = margin;
  }
  get_RightMargin(): Length {
    return this.Right;
  }
  put_RightMargin(margin: Length): void {
    this.Right = margin;
  }
  get_BottomMargin(): Length {
    return this.Bottom;
  }
  put_BottomMargin(margin: Length): void {
    this.Bottom = margin;
  }
  get_HeaderDistance(): Length {
    return this.Header;
  }
  put_HeaderDistance(distance: Length): void {
    this.Header = distance;
  }
  get_FooterDistance(): Length {
    return this.Footer;
  }
  put_FooterDistance(distance: Length): void {
    this.Footer = distance;
  }
  get_Gutter(): Length {
    return this.Gutter;
  }
  put_Gutter(width: Length): void {
    this.Gutter = width;
  }
  get_GutterRTL(): Flag {
    return this.GutterRTL;
  }
  put_GutterRTL(isRight: Flag): void {
    this.GutterRTL = isRight;
  }
  get_GutterAtTop(): Flag {
    return this.GutterAtTop;
  }
  put_GutterAtTop(isAtTop: Flag): void {
    this.GutterAtTop = isAtTop;
  }
  get_MirrorMargins(): Flag {
    return this.MirrorMargins;
  }
  put_MirrorMargins(isMirrored: Flag): void {
    this.MirrorMargins = isMirrored;
  }
}
