/*
 * Connects the drawing buttons with the engine's drawing tool. A press leads through `take` to the
 * engine, and the buttons are then set from the tool that the engine holds, not from the press.
 * The engine's own changes reach `showTool` by a callback. The last pen and the width of each pen
 * are kept here, so they outlast a change to the eraser.
 */
import type { DrawingTool, InkPen } from '#pravik/common/api/newDrawingsApi.ts';
import { mmPerPoint } from '#pravik/common/base/units.ts';
import type { Button } from '../../lib/component/Button.ts';
import type { ButtonColored } from '../../lib/component/ButtonColored.ts';
import type { Menu } from '../../lib/component/menus/Menu.ts';
import { Controller } from '../../lib/core/Controller.ts';
import type { FrameApi } from '../../lib/core/engine.ts';
import { NotificationCenter } from '../../lib/core/NotificationCenter.ts';
import { Draw as DrawView, type PenKind } from '../../lib/view/Draw.ts';
import { themePalette } from '../../lib/view/settings/colors.ts';

declare module '../../lib/core/Application.ts' {
  interface ApplicationControllers {
    Draw: Draw;
  }
}

/** People draw on the pages by hand, and erase what they have drawn. */
export class Draw extends Controller {
  api: FrameApi | null = null;
  view!: DrawView;
  /** The pen that was taken last: its width can be changed. */
  private pen!: ButtonColored;
  /**
   * In points. Each pen starts with its own size and keeps what the person chose for it.
   */
  private readonly sizes = new Map<Button, number>();

  override onLaunch(): void {
    this.view = new DrawView(this.getApplication().getController('Toolbar')!.toolbar);
    for (const pen of this.view.btnsPen) this.sizes.set(pen, (pen.value as PenKind).size);
    // Comes before the listeners, since a change of size needs a chosen pen.
    this.choosePen(this.view.btnsPen[0]!);
    this.addListeners({
      Draw: {
        'draw:select': () => this.take(null),
        'draw:eraser': (button: Button) => this.take(button.pressed ? { isEraser: true } : null),
        'draw:pen': (button: ButtonColored) => (button.pressed ? this.takePen(button) : this.take(null)),
        'draw:color': (button: ButtonColored) => this.takePen(button),
        'draw:size': (size: number) => {
          // The size belongs to the pen taken last, and choosing one also takes that pen in hand,
          // even if the eraser was active.
          this.sizes.set(this.pen, size);
          this.takePen(this.pen);
        },
      },
    });
  }

  setApi(api: FrameApi): this {
    this.api = api;
    // The palette is read at each opening of the menu, as the theme's colours may have changed
    // since.
    for (const pen of this.view.btnsPen)
      (pen.menu as Menu).on('show:before', () => pen.updateColors(themePalette(api.kwe_getThemeColors())));
    api.kwe_registerCallback('kwe_onDrawingTool', (tool: DrawingTool | null) => this.showTool(tool));
    return this;
  }

  private choosePen(pen: ButtonColored): void {
    this.pen = pen;
    this.view.showSizes((pen.value as PenKind).sizes, this.sizes.get(pen)!);
  }

  /**
   * Builds the engine's pen from the button. Widths change from points to millimetres: 2 points
   * become about 0.71 mm. The opacity is left out where the pen names none.
   */
  private takePen(button: ButtonColored): void {
    this.choosePen(button);
    const { opacity } = button.value as PenKind;
    const { color = '000000' } = button;
    const pen: InkPen = {
      color: typeof color === 'object' ? color.color : color,
      width: this.sizes.get(button)! * mmPerPoint,
      ...(opacity !== undefined && { opacity }),
    };
    this.take({ pen });
  }

  /**
   * Null puts the tool away and leaves plain selecting.
   */
  private take(tool: DrawingTool | null): void {
    this.api?.kwe_setDrawingTool(tool);
    // A press may have changed nothing but the buttons.
    this.showTool(this.api?.drawingTool ?? null);
    NotificationCenter.trigger('edit:complete', this.view);
  }

  private showTool(tool: DrawingTool | null): void {
    const { btnSelect, btnsPen, btnEraser } = this.view;
    const isPen = tool !== null && 'pen' in tool;
    for (const button of btnsPen) button.toggle(isPen && button === this.pen, true);
    btnEraser.toggle(tool !== null && 'isEraser' in tool, true);
    btnSelect.toggle(tool === null, true);
  }
}
