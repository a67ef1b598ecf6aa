const width = 132;
const height = 52;
const magnification = 1.4;
/** Above the finger, out of its shade. */
const distance = 34;

/** Shows above a finger what lies under it. */
export class Lens {
  private readonly canvas = document.createElement('canvas');

  constructor(private readonly parent: HTMLElement) {
    this.canvas.className = 'selection-lens';
    this.canvas.style.cssText = `position:absolute;left:0;top:0;display:none;z-index:12;width:${width}px;height:${height}px;border-radius:${height / 2}px;border:1px solid #0003;background:#fff;box-shadow:0 3px 10px #0004;pointer-events:none`;
    parent.append(this.canvas);
  }

  /** Shows a point of the view as the layers, each as large as the view, have it. */
  show(x: number, y: number, layers: readonly HTMLCanvasElement[], ratio: number): void {
    const { canvas, parent } = this;
    canvas.width = width * ratio;
    canvas.height = height * ratio;
    const context = canvas.getContext('2d');
    if (!context) return;
    const [w, h] = [(width / magnification) * ratio, (height / magnification) * ratio];
    const source = [x * ratio - w / 2, y * ratio - h / 2, w, h] as const;
    for (const layer of layers) context.drawImage(layer, ...source, 0, 0, canvas.width, canvas.height);
    // The place that the finger means.
    context.fillStyle = '#2a6fdb';
    context.fillRect(canvas.width / 2 - ratio / 2, canvas.height * 0.2, 1.5 * ratio, canvas.height * 0.6);
    const left = Math.max(2, Math.min(x - width / 2, parent.clientWidth - width - 2));
    const above = y - distance - height;
    canvas.style.transform = `translate(${Math.round(left)}px,${Math.round(above > 2 ? above : y + distance)}px)`;
    canvas.style.display = 'block';
  }

  hide(): void {
    this.canvas.style.display = 'none';
  }
}
