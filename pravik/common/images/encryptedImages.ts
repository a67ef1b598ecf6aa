import { c_oKweAsyncAction, c_oKweAsyncActionType } from '../base/codes/editorNotices.ts';
import { editor } from '../base/globals.ts';

// Pictures of encrypted documents, which a desktop host decrypts. Without such a host nothing of this takes place.

export interface PlatformImage extends HTMLImageElement {
  /** The record that the image belongs to. */
  parentImage?: object;
}

export interface EncryptedImage extends PlatformImage {
  /** Asks the host for the picture; true when the host will bring it. */
  preload_crypto?(url: string): boolean;
  onload_crypto?(source: string, data?: unknown): void;
}

interface DesktopHost {
  CryptoMode?: number;
  PreloadCryptoImage(url: string, localPath: string): void;
}

interface EncryptionWorker {
  isCryptoImages(): boolean;
  decryptImage(source: string, image: HTMLImageElement, data: unknown): void;
}

interface EditorWindow {
  KweDesktopEditor?: DesktopHost;
  crypto_images_map?: Record<string, EncryptedImage[] | undefined>;
  EncryptionWorker?: EncryptionWorker;
  g_oDocumentUrls?: { getLocal?(url: string): string | undefined };
}

interface BlockingActions {
  sync_StartAction?(type: number, action: number): void;
  sync_EndAction?(type: number, action: number): void;
}

const action = [c_oKweAsyncActionType.BlockInteraction, c_oKweAsyncAction.LoadImage] as const;

/** Gives platform images the two operations, when the editor runs in a desktop host that decrypts. */
export function prepareEncryptedImages(): void {
  const target = globalThis as unknown as EditorWindow;
  const host = target.KweDesktopEditor;
  if (!host?.CryptoMode || typeof HTMLImageElement === 'undefined') return;
  const waiting = (target.crypto_images_map ??= {});
  const api = editor as BlockingActions | null;
  Object.assign(HTMLImageElement.prototype, {
    preload_crypto(this: EncryptedImage, url: string): boolean {
      (waiting[url] ??= []).push(this);
      host.PreloadCryptoImage(url, target.g_oDocumentUrls?.getLocal?.(url) ?? '');
      api?.sync_StartAction?.(...action);
      return true;
    },

    onload_crypto(this: EncryptedImage, source: string, data?: unknown): void {
      if (data && target.EncryptionWorker?.isCryptoImages()) {
        target.EncryptionWorker.decryptImage(source, this, data);
        return;
      }
      this.setAttribute('crossorigin', '');
      this.src = source;
      api?.sync_EndAction?.(...action);
    },
  });
}
