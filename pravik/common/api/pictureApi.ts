import type { ImageMap } from '../../exchange/clipboard/pastePreparation.ts';
import { c_oKweAsyncAction, c_oKweAsyncActionType, c_oKweError } from '../base/codes/editorNotices.ts';
import { g_image_loader, g_oDocumentUrls } from '../base/globals.ts';
import { methodsOf } from '../base/methods.ts';
import { type CFont, FontPickerByCharacter } from '../fonts/selection/FontPickerByCharacter.ts';
import { kwe_CShapeFill } from '../format/interface/fills.ts';
import { kwe_CShapeProperty } from '../format/interface/shapeProperties.ts';
import { pictureFile } from '../images/pngBytes.ts';
import { ShowImageFileDialog, sendImgUrls, type UploadedImage, UploadImageFiles } from '../images/uploadImages.ts';
import type { EditorApiBase } from './EditorApiBase.ts';

const nobody = [null, null, null, null, null, null] as const;

/** Pictures that people choose for the selected drawings: in place of others, or as a fill. */
export const pictureApi = methodsOf<EditorApiBase>()({
  ChangeImageFromFile(): void {
    this.pickPicture((name) => this.replacePicture(name));
  },
  ChangeImageFromUrl(address: string): void {
    this.fetchPicture(address, (name) => this.replacePicture(name));
  },
  /** The picture fills the shapes stretched or as tiles: a `c_oKweFillBlipType`. */
  ChangeShapeImageFromFile(type: number): void {
    this.pickPicture((name) => this.fillWithPicture(name, type));
  },

  /** Gives the selected drawings to the person, as one picture; a photo as it was taken. False where they cannot be drawn. */
  async kwe_saveDrawingAsPicture(name: string): Promise<boolean> {
    const file = pictureFile(this.getGraphicController()?.getImageDataForSaving()?.src);
    if (file) await this.kwe_giveFile({ name: `${name}.${file.ending}`, bytes: file.bytes });
    return file !== null;
  },

  replacePicture(name: string): void {
    const controller = this.getGraphicController();
    const texts = controller?.getAlternativeTexts() ?? [];
    if (!controller?.replacePictures(name) || texts.length === 0) return;
    const { ID, Level } = c_oKweError;
    this.sendEvent('kwe_onError', ID.AlternativeTextGone, Level.NoCritical, texts.join('; '));
  },
  fillWithPicture(name: string, type: number): void {
    const look = new kwe_CShapeProperty();
    look.fill = new kwe_CShapeFill();
    look.fill.fillBlipFill(name, type);
    this.ShapeApply(look);
  },

  /** Lets the person pick a file. `use` gets the name that the picture has in the document, once it can be drawn. */
  pickPicture(use: (name: string) => void): void {
    ShowImageFileDialog(...nobody, (error, files) => {
      if (error !== c_oKweError.ID.No) {
        this.tellPictureError(error);
        return;
      }
      const upload = new Promise<string | null>((resolve) =>
        UploadImageFiles(files.slice(0, 1), ...nobody, (failure, [url]) => {
          if (url === undefined) this.tellPictureError(failure);
          resolve(url ?? null);
        }),
      );
      this.usePicture(upload, use);
    });
  },
  fetchPicture(address: string, use: (name: string) => void): void {
    this.usePicture(
      this.fetchPictures([address]).then(([url]) => url ?? null),
      use,
    );
  },
  usePicture(coming: Promise<string | null>, use: (name: string) => void): void {
    const shown = coming.then(async (url) => {
      const name = url && (g_oDocumentUrls.getImageLocal(url) ?? url);
      if (name) await new Promise<void>((resolve) => this.loadPicture(name, resolve));
      return name;
    });
    void this.waitingChanges.after(this.tellPictures(shown), use);
  },
  /** Says that pictures are on their way, until they can be drawn. */
  async tellPictures<Pictures>(coming: Promise<Pictures>): Promise<Pictures> {
    const action = [c_oKweAsyncActionType.Information, c_oKweAsyncAction.UploadImage] as const;
    this.sync_StartAction(...action);
    try {
      return await coming;
    } finally {
      this.sync_EndAction(...action);
    }
  },
  /** Takes the pictures of these addresses into the document. Who has asked hears of those that could not be had. */
  async fetchPictures(addresses: readonly string[]): Promise<string[]> {
    const images = await new Promise<readonly UploadedImage[]>((resolve) =>
      sendImgUrls(this, addresses, resolve, false, undefined, true),
    );
    const urls = images.flatMap(({ url }) => url ?? []);
    if (urls.length < images.length) this.tellPictureError(c_oKweError.ID.UplImageUrl);
    return urls;
  },
  loadPicture(name: string, onArrival: () => void): void {
    g_image_loader.LoadImagesWithCallback([g_image_loader.getFullImageSrc2(name)], onArrival);
  },
  tellPictureError(error: number): void {
    this.sendEvent('kwe_onError', error, c_oKweError.Level.NoCritical);
  },

  /** Loads the fonts and the pictures of what is about to be pasted. */
  pre_Paste(fonts: readonly CFont[], images: ImageMap, callback: () => void): void {
    FontPickerByCharacter.extendFonts([...fonts]);
    const addresses = Object.values(images).map((name) => g_image_loader.getFullImageSrc2(name));
    const load = (onArrival: () => void): void =>
      FontPickerByCharacter.loadFonts(null, () => {
        if (addresses.length) g_image_loader.LoadImagesWithCallback(addresses, onArrival);
        else onArrival();
      });
    // Pictures tell how large they are when they are there, which takes a moment.
    this.waitingChanges.add(callback, load, addresses.length ? 'held' : 'left last');
  },
});
