import { wordRecord } from '../../common/base/records/wordRecord.ts';
import { type CUniFill, uniFill } from '../../common/format/fills/CUniFill.ts';
import { type CDocumentColor, documentColor } from '../../common/formatting/CDocumentColor.ts';
import { computeFillColor, type ThemeOwner } from '../../common/formatting/themeColors.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';

/** What lies beneath everything on each page. A colour of the theme goes before the plain one. */
export class DocumentBackground extends wordRecord({ Color: documentColor, Unifill: uniFill }) {
  /** A shape whose fill covers the page: a gradient, a pattern, a picture. */
  Drawing: ParaDrawing | null = null;

  get shape(): CGraphicObjectBase | null {
    return this.Drawing?.GraphicObj ?? null;
  }

  getFill(owner: ThemeOwner): CUniFill | null {
    const fill = this.shape?.spPr?.Fill?.createDuplicate();
    fill?.check(owner.Get_Theme(), owner.Get_ColorMap());
    return fill?.fill ? fill : null;
  }

  getColor(owner: ThemeOwner): CDocumentColor | null {
    if (this.Unifill?.fill) return computeFillColor(this.Unifill, owner.Get_Theme(), owner.Get_ColorMap());
    return this.Color && !this.Color.Auto ? this.Color : null;
  }
}
