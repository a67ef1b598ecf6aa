import { loadDialog } from '../../component/loadPart.ts';
import type { FrameApi } from '../../core/engine.ts';

/** Opens the dialog with all settings of the selected drawings. */
export async function openDrawingSettings(api: FrameApi): Promise<void> {
  const module = await loadDialog(() => import('./ImageSettingsAdvanced.ts'));
  // The selection may have gone while the dialog was loaded.
  const controller = api.getGraphicController();
  if (!module || !controller?.getSelectedArray().length || api.isViewMode) return;
  const size = api.kwe_getCropOriginalImageSize();
  new module.ImageSettingsAdvanced({
    api,
    imageProps: controller.getDrawingProps(),
    kinds: controller.getSelectedKinds(),
    sizeOriginal: size && { width: size.get_ImageWidth(), height: size.get_ImageHeight() },
    chart: api.kwe_getChartDetails(),
    handler: (changed) => api.ImgApply(changed),
  }).show();
}
