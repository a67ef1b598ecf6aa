import { g_image_loader } from '../base/globals.ts';
import { createSurface } from '../fonts/surfaces.ts';
import { CImage, ImageLoadStatus } from './CGlobalImageLoader.ts';
import { dataAddressOf } from './dataAddressOf.ts';
import type { PlatformImage } from './encryptedImages.ts';

/** More pixels than this show nothing more, and take long to change. */
const mostPixels = 4_000_000;

const quality = 0.92;

/**
 * A picture whose pixels were changed. Its address, for those who print it, is the picture itself. It is packed as soon as
 * it has been painted: browsers forget the pixels of pictures that nobody sees, but never those of a canvas, and a
 * catalogue has hundreds.
 */
class ChangedPicture extends CImage {
  private packedUrl = '';
  /** What was told before it was packed: other slides of a PDF show the same picture. */
  private earlyAddress = '';

  constructor(
    key: string,
    private readonly canvas: HTMLCanvasElement,
    private readonly type: 'image/jpeg' | 'image/png',
  ) {
    super(key);
    this.Image = canvas as unknown as PlatformImage;
    this.Status = ImageLoadStatus.Complete;
    Object.defineProperty(this, 'src', { get: () => this.toAddress() });
    canvas.toBlob((packed) => packed && void this.pack(packed), type, quality);
  }

  private async pack(packed: Blob): Promise<void> {
    const url = URL.createObjectURL(packed);
    const image = new Image();
    image.src = url;
    try {
      await image.decode();
    } catch {
      // It stays on its canvas.
      URL.revokeObjectURL(url);
      return;
    }
    this.packedUrl = url;
    this.Image = image;
    this.canvas.width = 0;
    this.earlyAddress = '';
  }

  private toAddress(): string {
    const packed = this.packedUrl && dataAddressOf(this.packedUrl);
    if (packed) return packed;
    this.earlyAddress ||= this.packAtOnce();
    return this.earlyAddress;
  }

  private packAtOnce(): string {
    const { canvas, Image: image } = this;
    // Phones can lose what lies under the address, but not the picture that is shown.
    if (!canvas.width && image) {
      canvas.width = image.naturalWidth;
      canvas.getContext('2d')!.drawImage(image, 0, 0);
    }
    return canvas.toDataURL(this.type, quality);
  }
}

function isOpaque(pixels: Uint8ClampedArray): boolean {
  for (let at = 3; at < pixels.length; at += 4) if (pixels[at] !== 255) return false;
  return true;
}

/**
 * The address under which the changed picture is found; that of the picture itself while it is not loaded, or where its
 * pixels cannot be had. `look` tells one change of a picture from another: each is made once.
 */
export function changedPicture(source: string, look: string, change: (pixels: Uint8ClampedArray) => void): string {
  const pictures = g_image_loader.map_image_index;
  // Addresses of blobs are known by how they begin: this is none.
  const key = `changed:${look}@${source}`;
  if (pictures[key]) return key;
  const image = pictures[source]?.ready;
  if (!image || typeof document === 'undefined') return source;
  const { naturalWidth, naturalHeight } = image;
  const scale = Math.min(1, Math.sqrt(mostPixels / (naturalWidth * naturalHeight)));
  const [width, height] = [Math.round(naturalWidth * scale), Math.round(naturalHeight * scale)];
  const surface = width > 0 && height > 0 ? createSurface(width, height) : null;
  if (!surface) return source;
  try {
    surface.context.drawImage(image, 0, 0, width, height);
    const data = surface.context.getImageData(0, 0, width, height);
    change(data.data);
    surface.context.putImageData(data, 0, 0);
    const canvas = surface.canvas as HTMLCanvasElement;
    pictures[key] = new ChangedPicture(key, canvas, isOpaque(data.data) ? 'image/jpeg' : 'image/png');
    return key;
  } catch {
    // The pixels of a picture from another origin are not given out: it is shown as it is.
    return source;
  }
}
