import { g_image_loader, g_oDocumentUrls } from '../../base/globals.ts';
import { keepPicture } from '../../images/uploadImages.ts';
import type { SignatureRequest } from '../objects/CSignatureLine.ts';

/** In millimetres: what other programs give a line for a signature. */
export const signatureSize = { width: 67.7, height: 33.9 };

/** Dots for a millimetre: it is printed, too. */
const density = 12;
const margin = 3;
/** Where the line lies, and how high letters are. */
const baseline = 18;
const letterHeight = 4;
const smallestLetters = 2;

/** Draws the line with a cross before it, and below who is to sign. */
export async function drawSignatureLine({ signer, signer2 }: SignatureRequest): Promise<Blob> {
  const { width, height } = signatureSize;
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(width * density);
  canvas.height = Math.round(height * density);
  const context = canvas.getContext('2d')!;
  context.scale(density, density);
  context.fillStyle = 'white';
  context.fillRect(0, 0, width, height);
  context.strokeStyle = context.fillStyle = 'black';
  context.lineWidth = 0.3;
  context.beginPath();
  context.moveTo(margin, baseline);
  context.lineTo(width - margin, baseline);
  context.stroke();
  context.lineWidth = 0.6;
  context.beginPath();
  for (const side of [0, 1]) {
    context.moveTo(margin + 1 + 4 * side, baseline - 6);
    context.lineTo(margin + 5 - 4 * side, baseline - 1.5);
  }
  context.stroke();
  const room = width - 2 * margin;
  for (const [index, text] of [signer, signer2].filter(Boolean).entries()) {
    const write = (height: number): void => {
      context.font = `${height}px Arial, Helvetica, sans-serif`;
    };
    write(letterHeight);
    // Long names have smaller letters, and closer ones where that is not enough.
    write(Math.max(smallestLetters, Math.min(1, room / context.measureText(text!).width) * letterHeight));
    context.fillText(text!, margin, baseline + 5 + index * 5.5, room);
  }
  return new Promise((resolve, reject) =>
    canvas.toBlob((blob) => (blob ? resolve(blob) : reject(new Error('no picture')))),
  );
}

/** The name in the document of the picture that shows a request. It can be painted at once. */
export async function keepSignaturePicture(request: SignatureRequest): Promise<string> {
  const blob = await drawSignatureLine(request);
  const { url, path } = keepPicture(new Uint8Array(await blob.arrayBuffer()), 'image/png')!;
  await new Promise<void>((resolve) => g_image_loader.LoadImagesWithCallback([url!], () => resolve()));
  return g_oDocumentUrls.getImageLocal(url!) ?? path;
}
