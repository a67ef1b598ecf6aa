import { kwe_CImgProperty } from '#pravik/common/format/interface/drawingProperties.ts';
import { kwe_CShapeProperty } from '#pravik/common/format/interface/shapeProperties.ts';
import { openDrawingSettings } from '../advanced/openDrawingSettings.ts';
import { type PanelApi, PanelBase } from './PanelBase.ts';

/** The settings of selected drawings. They have the same records in texts, on slides and on sheets. */
export abstract class DrawingPanel extends PanelBase<PanelApi, kwe_CImgProperty> {
  /** Changes what is set in a record, and leaves the rest of the drawings alone. */
  protected readonly apply = (settings: kwe_CImgProperty): void => this.api?.kwe_setGraphicObjectProps(settings);

  override createDelayedElements(): void {
    if (!this._initSettings) return;
    super.createDelayedElements();
    this.linkAdvanced((api) => void openDrawingSettings(api));
  }

  /** The same for the look of the kind of drawings that the panel is for. */
  protected readonly applyLook = (look: Partial<kwe_CShapeProperty>): void => {
    const settings = new kwe_CImgProperty();
    settings.ShapeProperties = Object.assign(new kwe_CShapeProperty(), look);
    settings.LookOf = this._originalProps?.LookOf ?? null;
    this.apply(settings);
  };
}
