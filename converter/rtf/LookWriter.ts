import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { HeadTables } from './HeadTables.ts';
import { paragraphProperties, textProperties } from './properties.ts';
import type { Review } from './Review.ts';
import { StyleDefaults } from './StyleDefaults.ts';
import { type Formatting, plainParagraph, type State } from './state.ts';

/** Writes how text and paragraphs look. They often go on as before: each look is worked out once. */
export class LookWriter {
  private readonly texts = new Map<Formatting, { style: number | undefined; look: XmlElement | undefined }>();
  private readonly paragraphs = new Map<Formatting, { text: Formatting; look: XmlElement | undefined }>();
  private readonly defaults: StyleDefaults;

  constructor(
    private readonly tables: HeadTables,
    private readonly review: Review,
  ) {
    this.defaults = new StyleDefaults(tables);
  }

  /** @param style the number of the paragraph's style */
  ofText(text: Formatting, style: number | undefined): XmlElement | undefined {
    const known = this.texts.get(text);
    if (known && known.style === style) return known.look;
    const upon = (own: Formatting): XmlElement | undefined =>
      this.defaults.text(textProperties(own, this.tables), style);
    const look = this.review.withFormer('r', text, upon(text), (former) => upon(former.text));
    this.texts.set(text, { style, look });
    return look;
  }

  /** @param section the one that ends with the paragraph */
  ofParagraph(state: State, section?: XmlElement): XmlElement | undefined {
    const { text, paragraph, tabs, borders } = state;
    const end = this.review.ofEnd(text);
    if (end.length > 0 || section || tabs !== plainParagraph.tabs || borders !== plainParagraph.borders)
      return this.makeParagraph(state, end, section);
    let known = this.paragraphs.get(paragraph);
    if (known?.text !== text) this.paragraphs.set(paragraph, (known = { text, look: this.makeParagraph(state) }));
    return known.look;
  }

  private makeParagraph(state: State, end: readonly XmlElement[] = [], section?: XmlElement): XmlElement | undefined {
    const style = state.paragraph['s'];
    // The sign at its end has a size, too, which is that of an empty line.
    const look = [...end, ...(this.ofText(state.text, style)?.children ?? [])];
    const mark = look.length > 0 ? xml('w:rPr', {}, look) : undefined;
    const upon = (own: State, ...last: (XmlElement | undefined)[]): XmlElement | undefined =>
      this.defaults.paragraph(paragraphProperties(this.tables.indented(own), this.tables, ...last), style);
    return this.review.withFormer('p', state.paragraph, upon(state, mark, section), (former) => upon(former));
  }
}
