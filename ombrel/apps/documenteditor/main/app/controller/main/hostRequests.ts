import { methodsOf } from '#pravik/common/base/methods.ts';
import { c_oKweClipboardDataFormat } from '#pravik/common/clipboard/codes.ts';
import { Desktop } from '../../../../../common/main/lib/controller/Desktop.ts';
import { Gateway } from '../../../../../common/main/lib/core/Gateway.ts';
import { NotificationCenter } from '../../../../../common/main/lib/core/NotificationCenter.ts';
import { Metric } from '../../../../../common/main/lib/util/Metric.ts';
import { restoreMetricUnit } from '../../view/settings/unit.ts';
import type { Main } from '../Main.ts';
import { findRegion } from './findRegion.ts';

/** Pictures of the host, for whoever asked for them: the kind `c` says who. */
export interface HostPictures {
  c?: string;
  images?: readonly { url?: string; fileType?: string }[];
  /** The old form. */
  url?: string;
}

/** Where people measure in inches. */
const inchRegions = ['us', 'ca'];

/** What the page around the editor wants of it, or is asked for. */
export const mainHostRequests = methodsOf<Main>()({
  /** Lengths are in the unit of the person's region until another one is chosen. */
  async loadDefaultMetricSettings(): Promise<void> {
    const region = await findRegion(this.editorConfig, navigator.language);
    if (!inchRegions.includes(region.toLowerCase())) return;
    Metric.setDefaultMetric(Metric.c_MetricUnits.inch);
    restoreMetricUnit();
    NotificationCenter.trigger('settings:unitschanged');
  },

  /** Leaves the document for the folder that it came from, in this window or in a new one. */
  goBack(isHere = false): void {
    if (Desktop.process('goback')) return;
    const { customization, canRequestClose } = this.editorConfig;
    const { url, blank, requestClose } = customization?.goback ?? {};
    if (requestClose && canRequestClose) this.onRequestClose();
    else if (!url) return;
    else if (isHere || blank === false) window.parent.location.href = url;
    else window.open(url, '_blank', 'noopener');
  },

  /** Text of the page around the editor comes to the cursor. */
  insertPlainText(text: string): void {
    this.api?.kwe_PasteData(c_oKweClipboardDataFormat.Text, text);
    NotificationCenter.trigger('storage:plain-text-insert', text);
  },

  /** The host has pictures, too. They come when the person has chosen some there. */
  openImageFromStorage(kind: string): void {
    if (this.editorConfig.canRequestInsertImage) Gateway.requestInsertImage(kind);
  },
  insertImage(data: HostPictures): void {
    const { images = [], url } = data;
    if (url)
      console.log(
        "Obsolete: The 'url' parameter of the 'insertImage' method is deprecated. Please use 'images' parameter instead.",
      );
    const _urls = (images.length ? images.map((image) => image?.url) : [url]).filter(Boolean);
    NotificationCenter.trigger('storage:image-insert', { ...data, ...(_urls.length && { _urls }) });
  },
});
