import { para_Drawing, para_End, para_Space, para_Tab } from '../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import { CSdtCheckBoxPr } from '../controls/sdtRecords.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import { CRunSpace } from '../run/elements/CRunSpace.ts';
import type { CParagraphContentBase } from './items/CParagraphContentBase.ts';
import { allItems } from './items/itemWalks.ts';
import type { Paragraph } from './Paragraph.ts';

/** Content controls and forms in the line. */
export const paragraphControls = methodsOf<Paragraph>()({
  /** The controls within the paragraph, each before those inside it; those in its drawings too. */
  GetAllContentControls(into: ContentControl[] = []): ContentControl[] {
    for (const item of allItems(this.Content)) if (item instanceof CInlineLevelSdt) into.push(item);
    for (const drawing of this.GetAllDrawingObjects())
      for (const content of drawing.GetAllDocContents()) content.GetAllContentControls(into);
    return into;
  },

  /** The controls that hold the cursor, or any of the selection. */
  GetSelectedContentControls(): ContentControl[] {
    const parts = this.Selection.Use ? this.getSelectedParts().map(({ run }) => run) : [];
    const runs = parts.length ? parts : [this.getCurrentRun()];
    const touched = new Set<object>();
    for (const run of runs)
      for (
        let one: object | null = run;
        one && 'GetPosInParent' in one;
        one = (one as CParagraphContentBase).GetParent()
      )
        touched.add(one);
    return this.GetAllContentControls().filter((control) => touched.has(control));
  },

  /** Makes a control of what is selected; without a selection an empty one at the cursor, which shows its placeholder. */
  AddContentControl(): CInlineLevelSdt | null {
    const control = new CInlineLevelSdt();
    if (this.isContentSelected()) return this.wrapSelection(control) ? control : null;
    if (this.GetSelectedContentControls().some((one) => !one.CanBeEdited())) return null;
    this.RemoveSelection();
    this.Add(control);
    control.private_ReplaceContentWithPlaceHolder(false);
    return control;
  },

  // Forms

  /** The next form to fill: from the start or the end, or from the cursor on, or, after that, up to the cursor. */
  FindNextFillingForm(isNext: boolean, isFromCurrent = false, isOnward = true): CInlineLevelSdt | null {
    const forms = this.GetAllContentControls().filter((one): one is CInlineLevelSdt => {
      return one instanceof CInlineLevelSdt && one.IsForm() && one.Paragraph === this;
    });
    if (!isNext) forms.reverse();
    if (!isFromCurrent) return forms[0] ?? null;
    const cursor = this.Get_ParaContentPos();
    const holders = this.GetClassesByPos(cursor);
    const isBehind = (form: CInlineLevelSdt): boolean =>
      !holders.includes(form) && this.Get_PosByElement(form)!.Compare(cursor) * (isNext ? 1 : -1) > 0;
    return forms.find((form) => isBehind(form) === isOnward && !holders.includes(form)) ?? null;
  },

  /** The one form that is all of the paragraph. */
  GetInnerForm(): CInlineLevelSdt | null {
    const items = this.Content.slice(0, -1).filter((item) => !(item.IsRun() && item.IsEmpty()));
    const [form] = items;
    return items.length === 1 && form instanceof CInlineLevelSdt && form.IsForm() ? form : null;
  },

  /** What is put before the text must not stick to it. */
  CheckOrAddSpaceAtStartPos(isAddToEmpty = false): void {
    this.RemoveSelection();
    this.MoveCursorToStartPos(false);
    const next = this.GetNextRunElement(this.Get_ParaContentPos());
    const kind = next?.Type ?? para_End;
    if (kind === para_Drawing && !(next as ParaDrawing).IsInline()) return;
    const isApart = kind === para_Space || kind === para_Tab || kind === para_Drawing;
    if (!isApart && (kind !== para_End || isAddToEmpty)) this.Add(new CRunSpace());
  },

  AddCheckBoxToStartPos(settings = new CSdtCheckBoxPr()): CInlineLevelSdt | null {
    this.CheckOrAddSpaceAtStartPos(false);
    this.MoveCursorToStartPos(false);
    const textPr = this.GetDirectTextPr();
    const control = this.AddContentControl();
    control?.ApplyCheckBoxPr(settings, textPr);
    control?.MoveCursorToStartPos();
    return control;
  },
});
