import { c_oKweError } from '../../../common/base/codes/editorNotices.ts';
import { g_kwe_plugins, g_oDocumentUrls } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { getNaturalSize } from '../../../common/images/getNaturalSize.ts';
import { ShowImageFileDialog, UploadImageFiles } from '../../../common/images/uploadImages.ts';
import type { CPluginsManager } from '../../../common/plugins/CPluginsManager.ts';
import type { PluginButton } from '../../../common/view/overlay/PluginButtons.ts';
import type { CContentControlPr } from '../../controls/CContentControlPr.ts';
import type { ControlKind } from '../../controls/makeControl.ts';
import type { NewPicture } from '../../controls/pictureContent.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

const isButton = (given: unknown): given is PluginButton => {
  const { id, icons } = (given ?? {}) as Partial<Record<keyof PluginButton, unknown>>;
  return typeof id === 'string' && typeof icons === 'string';
};

const nobody = [null, null, null, null, null, null] as const;

/** Content controls by their ids. Each command is one step to undo, and answers whether it was allowed. */
export const controlsApi = methodsOf<kwe_docs_api>()({
  /** Chooses an item by its value; null empties the control. */
  kwe_chooseListItem(id: string, value: string | null): boolean {
    const { logicDocument: document } = this;
    return document?.chooseListItem(document.getControl(id), value) ?? false;
  },
  /** Sets a day; null empties the control. */
  kwe_setControlDate(id: string, date: Date | string | null): boolean {
    const { logicDocument: document } = this;
    return document?.setControlDate(document.getControl(id), date) ?? false;
  },
  /** Selects what a control holds: what people type takes its place. */
  kwe_selectControl(id: string): void {
    this.logicDocument?.SelectContentControl(id);
  },

  /** Buttons above controls, by the ids that "onShowContentControlTrack" tells. */
  pluginMethod_AddContentControlButtons(given: Readonly<Record<string, unknown>>): void {
    const host = g_kwe_plugins as CPluginsManager | null;
    const guid = host?.currentPluginEvent;
    const baseUrl = guid && host?.getPluginByGuid(guid)?.baseUrl;
    if (!guid || !baseUrl) return;
    const items = Object.fromEntries(
      Object.entries(given).map(([id, buttons]) => [id, Array.isArray(buttons) ? buttons.filter(isButton) : []]),
    );
    this.logicDocument?.DrawingDocument?.contentControls.addPluginButtons({ guid, baseUrl, items });
  },

  /** Takes a picture into the document; null, and the person hears of it, where that cannot be. */
  async takePicture(picture: Uint8Array | Blob): Promise<NewPicture | null> {
    const file = picture instanceof Blob ? picture : asPicture(picture);
    const [error, url] = await new Promise<[number, string | undefined]>((resolve) =>
      UploadImageFiles([file], ...nobody, (failure, [address]) => resolve([failure, address])),
    );
    if (url === undefined) {
      this.tellPictureError(error);
      return null;
    }
    const name = g_oDocumentUrls.getImageLocal(url) ?? url;
    await new Promise<void>((resolve) => this.loadPicture(name, resolve));
    const size = getNaturalSize(name);
    if (!size) {
      this.tellPictureError(c_oKweError.ID.UplImageExt);
      return null;
    }
    return { name, size };
  },

  /** Puts a picture into a control, as large as fits in the place of the old one. */
  async kwe_setControlPicture(id: string, picture: Uint8Array | Blob): Promise<boolean> {
    const { logicDocument: document } = this;
    const isKnown = document?.getControl(id) != null;
    const taken = isKnown ? await this.takePicture(picture) : null;
    if (!document || !taken) return false;
    const control = document.getControl(id);
    if (!control) this.tellPlaceGone();
    return document.setControlPicture(control, taken);
  },

  /** Lets the person choose a picture for a control. */
  kwe_pickControlPicture(id: string): void {
    ShowImageFileDialog(...nobody, (error, [file]) => {
      if (error !== c_oKweError.ID.No) this.tellPictureError(error);
      else if (file) void this.kwe_setControlPicture(id, file);
    });
  },

  kwe_applyControlPr(id: string, settings: CContentControlPr): boolean {
    const { logicDocument: document } = this;
    return document?.applyControlPr(document.getControl(id), settings) ?? false;
  },
  /** Makes a control of what is selected, or an empty one at the cursor. Answers its id. */
  kwe_addControl(kind: ControlKind): string | null {
    return this.logicDocument?.addControl(kind)?.Id ?? null;
  },
  /** Takes a control away. What it holds stays, unless that goes too. */
  kwe_removeControl(id: string, isWithContent = false): boolean {
    const { logicDocument: document } = this;
    return document?.removeControl(document.getControl(id), isWithContent) ?? false;
  },

  /** The cursor is in a control: those around it tell first. */
  sync_ContentControlCallback(settings: CContentControlPr): void {
    this.sendEvent('kwe_onContentControl', settings);
  },
  /** The innermost control with the cursor. */
  kwe_getCurrentControl(): CContentControlPr | null {
    return this.logicDocument?.getCurrentControl()?.GetContentControlPr() ?? null;
  },
});

/** The kinds of pictures, by how their files begin. */
const beginnings: readonly (readonly [type: string, ...bytes: number[]])[] = [
  ['image/png', 0x89, 0x50, 0x4e, 0x47],
  ['image/jpeg', 0xff, 0xd8],
  ['image/gif', 0x47, 0x49, 0x46],
  ['image/bmp', 0x42, 0x4d],
  ['image/webp', 0x52, 0x49, 0x46, 0x46],
];

function asPicture(bytes: Uint8Array): Blob {
  const found = beginnings.find(([, ...start]) => start.every((byte, index) => bytes[index] === byte));
  return new Blob([bytes as Uint8Array<ArrayBuffer>], { type: found?.[0] ?? '' });
}
