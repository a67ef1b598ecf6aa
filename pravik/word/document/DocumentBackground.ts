import { wordRecord } from '../../common/base/records/wordRecord.ts';
import { uniFill } from '../../common/format/fills/CUniFill.ts';
import { type CDocumentColor, documentColor } from '../properties/CDocumentColor.ts';
import { computeFillColor, type ThemeOwner } from '../properties/themeColors.ts';

/** What lies beneath everything on each page. A colour of the theme goes before the plain one. */
export class DocumentBackground extends wordRecord({ Color: documentColor, Unifill: uniFill }) {
  getColor(owner: ThemeOwner): CDocumentColor | null {
    if (this.Unifill?.fill) return computeFillColor(this.Unifill, owner.Get_Theme(), owner.Get_ColorMap());
    return this.Color && !this.Color.Auto ? this.Color : null;
  }
}
