/*
 * Holds four flags for the date, footer, header and slide number of slides, and fills them from
 * the answers of a dialog. applySettings turns each answer into null for shown or false for
 * hidden, then compares it with the flag. Only a value that differs goes to its setter, so the
 * history gets no entries for flags that stay as they are.
 */
import {
  historyitem_HF_SetDt,
  historyitem_HF_SetFtr,
  historyitem_HF_SetHdr,
  historyitem_HF_SetSldNum,
} from '../../base/codes/historyItems.ts';
import { historyitem_type_HF } from '../../base/codes/objectTypes.ts';
import { registerObjectClass } from '../../base/ids/objectClasses.ts';
import { bool } from '../../base/records/kinds.ts';
import { formatObject, recorded } from '../base/formatObject.ts';

/** What the user chose in the dialog of headers and footers. */
export interface HeaderFooterSettings {
  get_ShowSlideNum(): boolean;
  get_ShowFooter(): boolean;
  get_ShowHeader(): boolean;
  get_ShowDateTime(): boolean;
}

/** Which placeholders of a master or layout its slides show. Only false hides one. */
export class HF extends formatObject(historyitem_type_HF, {
  dt: recorded(historyitem_HF_SetDt, bool),
  ftr: recorded(historyitem_HF_SetFtr, bool),
  hdr: recorded(historyitem_HF_SetHdr, bool),
  sldNum: recorded(historyitem_HF_SetSldNum, bool),
}) {
  applySettings(settings: HeaderFooterSettings | null | undefined): void {
    if (!settings) return;
    const flag = (isShown: boolean): false | null => (isShown ? null : false);
    const sldNum = flag(settings.get_ShowSlideNum());
    const ftr = flag(settings.get_ShowFooter());
    const hdr = flag(settings.get_ShowHeader());
    const dt = flag(settings.get_ShowDateTime());
    // The comparison is strict: a flag that holds true differs from null, so a shown placeholder
    // is still set once, from true to null.
    if (this.sldNum !== sldNum) this.setSldNum(sldNum);
    if (this.ftr !== ftr) this.setFtr(ftr);
    if (this.hdr !== hdr) this.setHdr(hdr);
    if (this.dt !== dt) this.setDt(dt);
  }
}
registerObjectClass(historyitem_type_HF, () => new HF());
