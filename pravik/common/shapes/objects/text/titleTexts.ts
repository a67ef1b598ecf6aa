import type { CDocumentContentBase } from '../../../../word/content/CDocumentContentBase.ts';
import { IsHiddenObj } from '../../../format/shape/nonVisual.ts';
import type { CGraphicObjectBase } from '../CGraphicObjectBase.ts';

/** A chart or a group, as far as it matters here. */
interface Titled extends CGraphicObjectBase {
  readonly spTree?: readonly CGraphicObjectBase[];
  getTitleTexts?(): CDocumentContentBase[];
}

/** The titles that somebody wrote in charts: no text of the document flows there, but people look for them. */
export const titleTextsOf = (drawings: readonly CGraphicObjectBase[]): CDocumentContentBase[] =>
  (drawings as readonly Titled[]).flatMap((drawing) =>
    IsHiddenObj(drawing) ? [] : (drawing.getTitleTexts?.() ?? titleTextsOf(drawing.spTree ?? [])),
  );
