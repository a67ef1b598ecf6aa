/*
 * Carries the values of a requested style to Create_StyleFromInterface, which reads them through
 * the getters. BasedOn and Next are names here and become ids only there.
 */
import { styletype_Paragraph } from '../../common/base/codes/binary/documentProperties.ts';
import { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';

/** A style as the interface hands it over to have it made. Other styles are named, the linked one comes along. */
export class kwe_CStyle {
  Name = '';
  BasedOn = '';
  Next = '';
  Type: number = styletype_Paragraph;
  /**
   * Create_StyleFromInterface clears the link of this linked style before making it, so its
   * recursion ends after one level.
   */
  Link: kwe_CStyle | null = null;
  TextPr = new CTextPr();
  ParaPr = new CParaPr();

  get_Name(): string {
    return this.Name;
  }

  put_Name(name: string): void {
    this.Name = name;
  }

  get_BasedOn(): string {
    return this.BasedOn;
  }

  put_BasedOn(name: string): void {
    this.BasedOn = name;
  }

  get_Next(): string {
    return this.Next;
  }

  put_Next(name: string): void {
    this.Next = name;
  }

  get_Type(): number {
    return this.Type;
  }

  put_Type(type: number): void {
    this.Type = type;
  }

  get_Link(): kwe_CStyle | null {
    return this.Link;
  }

  put_Link(style: kwe_CStyle | null): void {
    this.Link = style;
  }

  fill_TextPr(textPr: CTextPr): void {
    // Keeps a copy rather than the caller's record, whereas get_TextPr hands out the held record
    // itself.
    this.TextPr = textPr.Copy();
  }

  get_TextPr(): CTextPr {
    return this.TextPr;
  }

  fill_ParaPr(paraPr: CParaPr): void {
    this.ParaPr = paraPr.Copy();
  }

  get_ParaPr(): CParaPr {
    return this.ParaPr;
  }
}
