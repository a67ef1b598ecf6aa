import { fieldtype_HYPERLINK } from '../../common/base/codes/fieldTypes.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CComplexField } from '../fields/CComplexField.ts';
import { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { CHyperlinkProperty } from '../interface/CHyperlinkProperty.ts';
import type { CParagraphContentPos } from './caret/CParagraphContentPos.ts';
import type { Paragraph } from './Paragraph.ts';

/** Links that are written as fields, as older files have all of theirs. To people they are links like any other. */
export const paragraphLinkFields = methodsOf<Paragraph>()({
  /** The one around the cursor, or around all text that is selected. */
  getLinkField(): CComplexField | null {
    const letters = this.Selection.Use
      ? this.getSelectedParts().flatMap(({ run, from, to }) =>
          run.Content.slice(from, to).flatMap((element, at) => (element.IsText() ? [{ run, at: from + at }] : [])),
        )
      : [];
    const places = [letters[0], letters.at(-1)].flatMap((letter) => {
      const place = letter && this.Get_PosByElement(letter.run);
      place?.Add(letter!.at);
      return place ?? [];
    });
    const fieldsAt = (place: CParagraphContentPos): (CComplexField | null)[] =>
      this.GetComplexFieldsByPos(place).map(({ ComplexField }) => ComplexField);
    const [first, last] = places.length ? places : [this.Get_ParaContentPos()];
    const field = fieldsAt(first!).findLast((one) => one?.CheckType(fieldtype_HYPERLINK) && one.HaveValuePart());
    const isWhole = field?.GetRelatedParagraphs().length === 1 && (!last || fieldsAt(last).includes(field));
    return isWhole ? field : null;
  },

  /** The link at the cursor as the interface shows it. */
  getLinkSettings(): CHyperlinkProperty | null {
    const link = this.IsCursorInHyperlink();
    if (link) return link.GetHyperlinkPr();
    const field = this.getLinkField();
    const target = field?.GetInstruction()?.getLink();
    return target ? ParaHyperlink.settingsOf(target, this, field!.GetFieldValueText()) : null;
  },

  /** Before a command changes such a link, it becomes one of its own. */
  takeLinkField(): void {
    const field = this.IsCursorInHyperlink() ? null : this.getLinkField();
    const target = field?.GetInstruction()?.getLink();
    if (!field || !target) return;
    const link = new ParaHyperlink();
    link.Value = target.Value;
    link.Anchor = target.Anchor;
    link.ToolTip = target.ToolTip;
    field.SelectField();
    if (this.wrapSelection(link)) field.RemoveFieldWrap();
  },
});
