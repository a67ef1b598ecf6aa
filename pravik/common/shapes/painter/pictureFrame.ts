import type { Box } from './gradients.ts';

// What stands for a picture that cannot be shown: it lies on another server, which nobody has asked for it yet or which
// lets nobody read it, or its file is damaged or of a kind that browsers do not know.
/** In millimetres. */
const fontSize = 4;
const pixelsPerMm = 6;

/** The lines of a text that has a width, as many as there is room for. */
function linesOf(context: CanvasRenderingContext2D, text: string, width: number, most: number): string[] {
  const lines: string[] = [''];
  for (const word of text.split(/\s+/).filter(Boolean)) {
    const longer = `${lines.at(-1)} ${word}`.trim();
    if (lines.at(-1) === '' || context.measureText(longer).width <= width) lines[lines.length - 1] = longer;
    else if (lines.length < most) lines.push(word);
    else return [...lines.slice(0, -1), `${lines.at(-1)}…`];
  }
  return lines;
}

/** Draws the frame with the words that stand for the picture. */
export function drawPictureFrame(context: CanvasRenderingContext2D, { x, y, w, h }: Box, words: string): void {
  context.save();
  context.beginPath();
  context.rect(x, y, w, h);
  context.clip();
  context.fillStyle = '#f3f4f7';
  context.strokeStyle = '#9aa3b5';
  context.lineWidth = 0.5;
  context.fillRect(x, y, w, h);
  context.strokeRect(x, y, w, h);
  context.fillStyle = '#5d6678';
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  const size = Math.min(fontSize, h / 2, w / 8);
  const pitch = size * 1.25;
  context.font = `${size}px sans-serif`;
  const lines = linesOf(context, words, w - size, Math.max(1, Math.floor(h / pitch) - 1));
  for (const [index, line] of lines.entries())
    context.fillText(line, x + w / 2, y + h / 2 + (index - (lines.length - 1) / 2) * pitch);
  context.restore();
}

/** The frame as a picture that goes into a PDF; nothing for one without a size. */
export function pictureOfFrame(w: number, h: number, words: string): string | null {
  if (!(w > 0 && h > 0)) return null;
  const scale = Math.min(pixelsPerMm, 2000 / Math.max(w, h));
  const canvas = document.createElement('canvas');
  canvas.width = Math.ceil(w * scale);
  canvas.height = Math.ceil(h * scale);
  const context = canvas.getContext('2d');
  if (!context) return null;
  context.scale(scale, scale);
  drawPictureFrame(context, { x: 0, y: 0, w, h }, words);
  return canvas.toDataURL('image/png');
}
