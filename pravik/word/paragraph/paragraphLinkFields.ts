import { fieldtype_HYPERLINK } from '../../common/base/codes/fieldTypes.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CHyperlinkProperty } from '../../common/interaction/CHyperlinkProperty.ts';
import type { CComplexField } from '../fields/CComplexField.ts';
import { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CParagraphContentPos } from './caret/CParagraphContentPos.ts';
import { allItems } from './items/itemWalks.ts';
import type { Paragraph } from './Paragraph.ts';

function runsWithin(link: ParaHyperlink): ParaRun[] {
  const runs: ParaRun[] = [];
  link.CheckRunContent((run) => {
    runs.push(run);
    return false;
  });
  return runs;
}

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

  /** Runs what takes formatting away. Links that looked like such go on doing so. */
  keepLinkStyle(clear: () => void): void {
    const style = this.bFromDocument ? this.Get_Styles()?.GetDefaultHyperlink() : null;
    const links = [...allItems(this.Content)].filter((item) => item instanceof ParaHyperlink);
    const fields = this.GetAllFields().filter(
      (field) => field.CheckType(fieldtype_HYPERLINK) && field.GetRelatedParagraphs().includes(this),
    );
    const textsOfLinks = (): ParaRun[][] => [
      ...links.map((link) => runsWithin(link)),
      ...fields.map((field) => field.valueParts().flatMap(({ parts }) => parts.map(({ run }) => run))),
    ];
    const wereStyled = textsOfLinks().map((runs) => runs.some((run) => run.IsStyleHyperlink()));
    clear();
    for (const [index, runs] of textsOfLinks().entries())
      if (style && wereStyled[index]) for (const run of runs) if (!run.Pr.RStyle) run.Set_RStyle(style);
  },
});
