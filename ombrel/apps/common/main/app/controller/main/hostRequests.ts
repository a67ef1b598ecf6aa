import { c_oKweClipboardDataFormat } from '#pravik/common/base/codes/clipboard.ts';
import { methodsOf } from '#pravik/common/base/methods.ts';
import { loadPart } from '../../../lib/component/loadPart.ts';
import { Desktop } from '../../../lib/controller/Desktop.ts';
import { Gateway } from '../../../lib/core/Gateway.ts';
import { NotificationCenter } from '../../../lib/core/NotificationCenter.ts';
import { Metric } from '../../../lib/util/Metric.ts';
import type { StorageFile } from '../../../lib/view/SelectFileDlg.ts';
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

  /** Prints all pages as they are, without asking. */
  onPrintQuick(): void {
    this.api?.kwe_Print();
  },

  /** Text of the page around the editor comes to the cursor. */
  insertPlainText(text: string): void {
    this.api?.kwe_PasteData(c_oKweClipboardDataFormat.Text, text);
    NotificationCenter.trigger('storage:plain-text-insert', text);
  },

  /** The host has pictures, too. They come when the person has chosen some there. */
  openImageFromStorage(kind: string): void {
    const { canRequestInsertImage, fileChoiceUrl } = this.editorConfig;
    if (canRequestInsertImage) Gateway.requestInsertImage(kind);
    else if (fileChoiceUrl) void this.chooseStoredImage(kind, fileChoiceUrl);
  },
  async chooseStoredImage(kind: string, address: string): Promise<void> {
    const part = await loadPart(() => import('../../../lib/view/SelectFileDlg.ts'));
    if (!part) return;
    const fileChoiceUrl = address.replace('{fileExt}', '').replace('{documentType}', 'ImagesOnly');
    const dialog = new part.SelectFileDlg({ fileChoiceUrl });
    dialog.on('selectfile', (_dialog: unknown, file: StorageFile) => {
      const { images, fileType, url } = file;
      // The old form of the record is no mistake of the host here.
      this.insertImage({ c: kind, images: images ?? [{ ...(fileType && { fileType }), ...(url && { url }) }] });
    });
    dialog.show();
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
