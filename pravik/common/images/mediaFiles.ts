import { chooseFiles } from '../base/chooseFiles.ts';
import { keepMedia, keepPicture, mediaKinds } from './uploadImages.ts';

// Films and sounds that people add. On a slide each stands behind a picture: a moment of the film, or a loudspeaker.

export interface MediaFile {
  /** Its name among the document's files. */
  readonly name: string;
  readonly isVideo: boolean;
  /** The address of the picture. */
  readonly picture: string;
}

/** A film that has shown nothing by then is not waited for. */
const patienceMs = 5000;
/** So many seconds after its start a film rarely shows black. */
const moment = 1;
/** Pixels; no slide shows more of a picture. */
const widest = 1920;
const blankFrame = [640, 360] as const;
const signSize = 192;
const loudspeaker = 'M3 8h3l4-3.5v11L6 12H3zM13 7.5a4 4 0 0 1 0 5M15 5.5a7 7 0 0 1 0 9';

/** Lets the user pick a film or a sound; nothing comes of a closed dialog. Null stands for a file of another kind. */
export function pickMedia(isVideo: boolean, onPicked: (file: File | null) => void): void {
  const kind = isVideo ? 'video/' : 'audio/';
  const types = Object.keys(mediaKinds).filter((type) => type.startsWith(kind));
  chooseFiles(types.join(), ([file]) => file && onPicked(types.includes(file.type) ? file : null));
}

function paint(width: number, height: number, draw: (context: CanvasRenderingContext2D) => void): HTMLCanvasElement {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  draw(canvas.getContext('2d')!);
  return canvas;
}

const happens = (media: HTMLMediaElement, name: string): Promise<void> =>
  new Promise((resolve, reject) => {
    media.addEventListener(name, () => resolve(), { once: true });
    media.addEventListener('error', () => reject(media.error), { once: true });
    setTimeout(() => reject(new Error(`no ${name}`)), patienceMs);
  });

const paintBlack = (): HTMLCanvasElement => paint(...blankFrame, (context) => context.fillRect(0, 0, ...blankFrame));

async function frameOf(film: Blob): Promise<HTMLCanvasElement> {
  const video = document.createElement('video');
  const url = URL.createObjectURL(film);
  try {
    Object.assign(video, { muted: true, playsInline: true, preload: 'auto', src: url });
    await happens(video, 'loadeddata');
    const found = happens(video, 'seeked');
    video.currentTime = Number.isFinite(video.duration) ? Math.min(moment, video.duration / 2) : 0;
    await found;
    // Some have a sound alone.
    if (!video.videoWidth) return paintBlack();
    const scale = Math.min(1, widest / video.videoWidth);
    const [width, height] = [video.videoWidth * scale, video.videoHeight * scale].map(Math.round) as [number, number];
    return paint(width, height, (context) => context.drawImage(video, 0, 0, width, height));
  } catch {
    // This browser cannot show it. Others may.
    return paintBlack();
  } finally {
    // Otherwise it goes on asking for the rest of a large film.
    video.removeAttribute('src');
    video.load();
    URL.revokeObjectURL(url);
  }
}

const paintSign = (): HTMLCanvasElement =>
  paint(signSize, signSize, (context) => {
    context.scale(signSize / 20, signSize / 20);
    context.fillStyle = '#44546a';
    context.beginPath();
    context.arc(10, 10, 10, 0, 2 * Math.PI);
    context.fill();
    context.translate(1, 2);
    context.scale(0.8, 0.8);
    context.strokeStyle = '#ffffff';
    context.lineJoin = 'round';
    context.stroke(new Path2D(loudspeaker));
  });

/** Takes a film or a sound into the document. */
export async function takeMedia(file: File): Promise<MediaFile | null> {
  const isVideo = file.type.startsWith('video/');
  const name = keepMedia(new Uint8Array(await file.arrayBuffer()), file.type);
  const canvas = isVideo ? await frameOf(file) : paintSign();
  const type = isVideo ? 'image/jpeg' : 'image/png';
  const shown = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, 0.85));
  const picture = shown && keepPicture(new Uint8Array(await shown.arrayBuffer()), shown.type);
  return name && picture?.url ? { name, isVideo, picture: picture.url } : null;
}
