import type { SectPr } from '../sections/SectPr.ts';
import type { BlocksControl } from './BlocksControl.ts';
import type { CContentControlPr } from './CContentControlPr.ts';
import type { ContentControl } from './ContentControl.ts';

// The pages of a section that ends in a control belong to its settings.

const sectionIn = (control: ContentControl): SectPr | null =>
  'getEndedSection' in control ? (control as BlocksControl).getEndedSection() : null;

/** Tells what the pages are like; a control without the end of a section says nothing. */
export function describePages(settings: CContentControlPr, control: ContentControl): void {
  const section = sectionIn(control);
  if (!section) return;
  settings.SectionBreak = section.GetType();
  settings.PageSizeW = section.PageSize.W;
  settings.PageSizeH = section.PageSize.H;
  settings.Orient = section.GetOrientation();
  settings.MarginT = section.GetPageMarginTop();
  settings.MarginL = section.GetPageMarginLeft();
  settings.MarginR = section.GetPageMarginRight();
  settings.MarginB = section.GetPageMarginBottom();
}

export function changePages(settings: CContentControlPr, control: ContentControl): void {
  const section = sectionIn(control);
  if (!section) return;
  const { SectionBreak, PageSizeW, PageSizeH, Orient, MarginT, MarginL, MarginR, MarginB } = settings;
  if (SectionBreak !== undefined) section.Set_Type(SectionBreak);
  if (PageSizeW !== undefined && PageSizeH !== undefined) section.SetPageSize(PageSizeW, PageSizeH);
  if (Orient !== undefined) section.SetOrientation(Orient, false);
  section.SetPageMargins(MarginL, MarginT, MarginR, MarginB);
}
