/*
 * Gives a bullet its picture by two routes: from an address, through sendImgUrls, or from the file
 * dialog, which hands back either files still to upload or addresses already uploaded. Both routes
 * wait for the image loader before they fill the bullet, and then send kwe_onBulletImageLoaded
 * with the bullet. Only the dialog route reports errors and brackets its work with a blocking
 * action here.
 */
import { c_oKweAsyncAction, c_oKweAsyncActionType, c_oKweError } from '../../base/codes/editorNotices.ts';
import { editor, g_image_loader, g_oDocumentUrls } from '../../base/globals.ts';
import { methodsOf } from '../../base/methods.ts';
import type { EditorApi } from '../../base/services.ts';
import { ShowImageFileDialog, sendImgUrls, type UploadIdentity, UploadImageFiles } from '../../images/uploadImages.ts';
import type { CBullet } from './CBullet.ts';

/** What the editor API object tells of itself to those who upload, and how it shows that this takes a while. */
interface UploadingEditor extends EditorApi {
  readonly documentId?: string | null;
  readonly documentUserId?: string | null;
  readonly documentShardKey?: string | null;
  readonly documentWopiSrc?: string | null;
  readonly documentUserSessionId?: string | null;
  readonly CoAuthoringApi?: { get_jwt(): string | null | undefined } | null;
  sync_StartAction?(type: number, action: number): void;
  sync_EndAction?(type: number, action: number): void;
}

/**
 * Spread as the leading arguments of both the dialog and the upload, so the order is positional.
 * The token is read once, when the dialog opens, and serves both calls.
 */
const identityOf = (api: UploadingEditor): UploadIdentity => [
  api.documentId,
  api.documentUserId,
  api.CoAuthoringApi?.get_jwt(),
  api.documentShardKey,
  api.documentWopiSrc,
  api.documentUserSessionId,
];

/**
 * One pair for start and end, so that the action ended is the very one started.
 */
const uploading = [c_oKweAsyncActionType.BlockInteraction, c_oKweAsyncAction.UploadImage] as const;

const isFailed = (error: number): boolean => error !== c_oKweError.ID.No;

const report = (api: EditorApi, error: number): void =>
  api.sendEvent('kwe_onError', error, c_oKweError.Level.NoCritical);

/** How the interface gives a bullet its picture. The bullet has it once the editor says so. */
export const bulletPictures = methodsOf<CBullet>()({
  kwe_putImageUrl(url: string, token?: string): void {
    const api = editor;
    if (!api) return;
    const take = (images: readonly { url: string | null; path: string }[]): void => {
      const image = images[0];
      // An empty answer, a missing address or the word 'error' ends the attempt without an event,
      // and the bullet keeps what it had.
      if (!image?.url || image.url === 'error') return;
      const local = g_oDocumentUrls.imagePath2Local(image.path);
      // The loader is asked for the full address, while the bullet keeps the local name.
      g_image_loader.LoadImagesWithCallback([g_image_loader.getFullImageSrc2(local)], () => {
        this.fillBulletImage(local);
        api.sendEvent('kwe_onBulletImageLoaded', this);
      });
    };
    sendImgUrls(api, [url], take, false, token, true);
  },

  put_ImageUrl(url: string, token?: string): void {
    this.kwe_putImageUrl(url, token);
  },

  kwe_showFileDialog(): void {
    const api = editor as UploadingEditor | null;
    if (!api) return;
    const identity = identityOf(api);
    const end = (): void => api.sync_EndAction?.(...uploading);
    // Runs only after `start` has returned true, so both the failing and the loading path must
    // call `end` exactly once.
    const take = (error: number, urls: readonly string[]): void => {
      if (isFailed(error)) {
        report(api, error);
        end();
        return;
      }
      g_image_loader.LoadImagesWithCallback(urls, () => {
        // An empty list of addresses changes nothing on the bullet, but still reaches `end` below.
        if (urls[0]) {
          // The file has a picture of the document under its name there.
          this.fillBulletImage(g_oDocumentUrls.getImageLocal(urls[0]) ?? urls[0]);
          api.sendEvent('kwe_onBulletImageLoaded', this);
        }
        end();
      });
    };
    /** Whatever started the blocking action, `take` ends it. */
    const start = (error: number): boolean => {
      // A failure here is reported without starting the action, so nothing has to be ended.
      if (isFailed(error)) report(api, error);
      else api.sync_StartAction?.(...uploading);
      return !isFailed(error);
    };
    ShowImageFileDialog(
      ...identity,
      (error, files) => {
        if (start(error)) UploadImageFiles(files, ...identity, take);
      },
      (error, urls) => {
        // The files are uploaded already, so this skips UploadImageFiles and goes straight to
        // loading.
        if (start(error)) take(error, urls);
      },
    );
  },

  showFileDialog(): void {
    this.kwe_showFileDialog();
  },
});
