/*
 * Keeps the list of frames that are drawn over the pages and answers what the pointer hits in it.
 * A round of collecting runs startCollectTracks, then addTrackIn for the controls with the cursor,
 * then endCollectTracks, which compares the new list with the old one to decide on a repaint.
 * Between rounds, addTrackHover changes the frame under the pointer, and mark records what is
 * pressed or hovered. Hit testing walks the list forwards and painting walks it backwards, so its
 * order decides both what is hit first and what lies on top. Geometry is in millimetres; dividing
 * pixels by koef gives them.
 */
import { g_kwe_plugins } from '../../base/globals.ts';
import {
  CContentControlTrack,
  type ControlGeometry,
  type FramedControl,
  type FrameHit,
} from './CContentControlTrack.ts';
import type { FrameRect } from './CPolygonCC.ts';
import { arrowIcon, CCButtonType, ContentControlTrack, controlIcons, handleIcon, lockIcon } from './controlButtons.ts';
import { PluginButtons, type PluginButtonsRecord } from './PluginButtons.ts';

/** How the frame of a control is to behave. */
export interface FrameMode {
  readonly IsNoButtons: boolean;
  /**
   * An outline set up in this mode gets no handle to move by, while the arrow of a list may stay.
   */
  readonly IsFillFormsMode: boolean;
  readonly isLocked: boolean;
}

/** Where the frames are shown. */
export interface FrameView {
  /** Pixels for a millimetre. */
  readonly koef: number;
  readonly isForFingers: boolean;
  modeOf(control: FramedControl): FrameMode;
  /**
   * May be called twice for one change, as when one hover frame replaces another, so it should be
   * cheap to repeat.
   */
  repaint(): void;
  sendEvent(name: string): void;
}

const font = '11px "Segoe UI", Roboto, "Helvetica Neue", Arial, sans-serif';
const usualColor = { r: 74, g: 120, b: 200 };
const iconSize = 20;
/** On a phone the letters are small, too. */
const smallIcon = 12;

/**
 * Rectangles win over paths: an empty list of rectangles counts as empty even if there are paths.
 */
const isEmpty = ({ rects, paths }: ControlGeometry): boolean => !(rects ?? paths)?.length;

type ButtonLook = 'plain' | 'hovered' | 'pressed';
/**
 * Pressed wins over hovered when both indexes name the same button.
 */
const lookOf = ({ ActiveButtonIndex, HoverButtonIndex }: CContentControlTrack, index: number): ButtonLook =>
  ActiveButtonIndex === index ? 'pressed' : HoverButtonIndex === index ? 'hovered' : 'plain';

/** The frames around the controls with the cursor, and around the one under the pointer. */
export class ContentControls {
  /** In the order in which they are hit. */
  ContentControlObjects: CContentControlTrack[] = [];
  /**
   * What startCollectTracks found, kept until the next round: the other methods of the round
   * compare with it or take frames over from it.
   */
  private lastTracks: readonly CContentControlTrack[] = [];
  private lastActive: CContentControlTrack | null = null;
  private lastHover: CContentControlTrack | null = null;
  private lastInline: CContentControlTrack | null = null;
  private measuring: CanvasRenderingContext2D | null = null;
  private readonly widths = new Map<string, number>();

  /**
   * The callback reads the view only once a picture has loaded, so it does not matter whether this
   * field or the constructor parameter is set first.
   */
  private readonly pluginButtons = new PluginButtons(() => this.view.repaint());

  constructor(private readonly view: FrameView) {}

  get koef(): number {
    return this.view.koef;
  }
  get isForFingers(): boolean {
    return this.view.isForFingers;
  }
  modeOf(control: FramedControl): FrameMode {
    return this.view.modeOf(control);
  }

  /** The width of a title in pixels. */
  measure(text: string): number {
    // Widths are kept by text alone, which holds because the font is fixed and the result is in
    // pixels, independent of koef. Measuring must use the same font as drawName, or titles would
    // not fit their boxes.
    let width = this.widths.get(text);
    if (width === undefined) {
      this.measuring ??= document.createElement('canvas').getContext('2d')!;
      this.measuring.font = font;
      width = this.measuring.measureText(text).width;
      this.widths.set(text, width);
    }
    return width;
  }

  // Which frames there are: the document tells them anew when the cursor moves

  startCollectTracks(): void {
    // This must be a copy: the cut further down shortens the current array in place and would
    // otherwise shorten the old list, too.
    this.lastTracks = [...this.ContentControlObjects];
    this.lastActive = null;
    this.lastHover = null;
    this.lastInline = null;
    for (const [index, frame] of this.ContentControlObjects.entries()) {
      if (frame.state === ContentControlTrack.Hover) this.lastHover = frame;
      else if (frame.ActiveButtonIndex !== -2) this.lastActive = frame;
      // A frame in visual state 1, whose handle is drawn as pressed, freezes the list: it and the
      // frames before it stay, and later ones go. Of A, B and C with B in that state, A and B
      // remain, and addTrackIn then adds nothing.
      if (frame.visualState !== 1) continue;
      this.lastInline = frame;
      this.ContentControlObjects.length = index + 1;
      return;
    }
    this.ContentControlObjects = [];
  }

  addTrackIn(control: FramedControl, geometry: ControlGeometry | null): void {
    if (!geometry || isEmpty(geometry) || this.lastInline) return;
    const { lastActive } = this;
    // Reusing the object keeps its pressed index; a new frame would lose the press in the middle
    // of a click.
    if (lastActive?.base.Id === control.Id) {
      lastActive.UpdateGeom(geometry);
      this.ContentControlObjects.push(lastActive);
      return;
    }
    const frame = new CContentControlTrack(this, control, ContentControlTrack.In, geometry);
    // A new frame starts without the buttons of plug-ins, so they are carried over from the
    // earlier cursor frame of the same control. A hover frame does not count as one.
    const before = this.lastTracks.find(({ base, state }) => base.Id === control.Id && state === frame.state);
    if (before) frame.setPluginButtons(before.pluginButtons);
    this.ContentControlObjects.push(frame);
  }

  addTrackHover(control: FramedControl | null, geometry: ControlGeometry | null): void {
    const hover = this.ContentControlObjects.find(({ state }) => state === ContentControlTrack.Hover);
    // Without a hover frame the state is compared with undefined, so whichever frame has this
    // control counts. With one, only cursor frames do. Controls are compared as objects here, not
    // by their ids.
    const isIn = this.ContentControlObjects.some(({ base, state }) => base === control && state !== hover?.state);
    if (!control || !geometry || isEmpty(geometry) || isIn) {
      if (hover) this.removeHover();
      return;
    }
    if (hover?.base === control) {
      hover.UpdateGeom(geometry);
      return;
    }
    if (hover) this.removeHover();
    this.ContentControlObjects.push(new CContentControlTrack(this, control, ContentControlTrack.Hover, geometry));
    this.view.repaint();
  }

  private removeHover(): void {
    this.ContentControlObjects = this.ContentControlObjects.filter(({ state }) => state !== ContentControlTrack.Hover);
    this.view.repaint();
  }

  endCollectTracks(): void {
    const { ContentControlObjects: frames, lastActive, lastHover, lastInline, lastTracks } = this;
    // The pressed frame did not come back in this round, so whatever the interface opened for its
    // button has lost its control.
    if (lastActive && !frames.includes(lastActive)) this.view.sendEvent('kwe_onHideContentControlsActions');
    // A hover frame outlives the round unless its control now has a frame of its own, so that no
    // control is framed twice.
    if (lastHover && !lastInline && !frames.some(({ base }) => base === lastHover.base)) frames.push(lastHover);
    // Frames are added in the order of the calls and hit in the opposite one: the last added comes
    // first. A frozen list was already turned in an earlier round and must not be turned again.
    if (!lastInline) frames.reverse();
    this.sendShowHidePluginEvent();
    const isSame =
      frames.length === lastTracks.length && frames.every((frame, index) => frame.isEqual(lastTracks[index]!));
    if (!isSame) this.view.repaint();
  }

  /** Plug-ins hear which controls the cursor has left and entered. */
  private sendShowHidePluginEvent(): void {
    if (!g_kwe_plugins) return;
    const idsOf = (frames: readonly CContentControlTrack[]): string[] =>
      frames.filter(({ state }) => state === ContentControlTrack.In).map(({ base }) => base.Id);
    // Hover frames are left out, and both lists are compared by id, so a control whose frame was
    // merely built anew is not reported.
    const [before, now] = [idsOf(this.lastTracks), idsOf(this.ContentControlObjects)];
    const hidden = before.filter((id) => !now.includes(id));
    const shown = now.filter((id) => !before.includes(id));
    if (hidden.length) g_kwe_plugins.onPluginEvent('onHideContentControlTrack', hidden);
    if (shown.length) g_kwe_plugins.onPluginEvent('onShowContentControlTrack', shown);
  }

  // Buttons of plug-ins

  addPluginButtons({ guid, baseUrl, items }: PluginButtonsRecord): void {
    let count = 0;
    for (const [id, buttons] of Object.entries(items)) {
      // Controls without a cursor frame are passed over, and nothing is registered for them, so
      // their pictures are not loaded either.
      const frame = this.ContentControlObjects.find(
        ({ base, state }) => base.Id === id && state === ContentControlTrack.In,
      );
      if (frame && !frame.isForm)
        count += frame.addPluginButtons(buttons.map((button) => this.pluginButtons.register(button, guid, baseUrl)));
    }
    if (count) this.view.repaint();
  }
  removePluginButtons(guid: string): void {
    const gone = this.pluginButtons.removeOf(guid);
    if (gone.length === 0) return;
    // The frames hold only the names of buttons, so those must go from them as well as from the
    // registry.
    for (const frame of this.ContentControlObjects)
      frame.setPluginButtons(frame.pluginButtons.filter((button) => !gone.includes(button)));
    this.view.repaint();
  }
  onClickPluginButton(button: string, { base }: CContentControlTrack): void {
    const found = this.pluginButtons.find(button);
    if (found) g_kwe_plugins?.onControlButton?.(found.guid, found.id, base.Id);
  }

  // The pointer

  /** The part of a frame under a point of a page. */
  find(x: number, y: number, page: number): FrameHit | null {
    // The first frame that reports a hit wins, which makes the order of the list matter.
    for (const frame of this.ContentControlObjects) {
      const hit = frame.hit(x, y, page);
      if (hit) return hit;
    }
    return null;
  }

  checkPointerInButtons({ X, Y, Page }: { X: number; Y: number; Page: number }): boolean {
    return this.find(X, Y, Page) !== null;
  }

  /** Marks what is pressed, or lies under the pointer. */
  mark(hit: FrameHit | null, isPressed: boolean): void {
    const name = isPressed ? 'ActiveButtonIndex' : 'HoverButtonIndex';
    let isChanged = false;
    for (const frame of this.ContentControlObjects) {
      const isHit = hit?.frame === frame && (hit.part === 'button' || hit.part === 'arrow');
      // Header and handle give -2 like a miss. Every frame is written, so the mark on the frame
      // that the pointer has left is cleared in the same pass.
      const index = isHit ? hit.index : -2;
      // The comparison has to come before the assignment, or no change would ever be seen.
      isChanged ||= frame[name] !== index;
      frame[name] = index;
    }
    if (isChanged) this.view.repaint();
  }

  onPointerLeave(): void {
    for (const frame of this.ContentControlObjects) frame.visualState = -1;
    // Only the hovered index is reset here; a pressed button stays pressed.
    this.mark(null, false);
  }

  // Painting

  /** Draws what a page shows of the frames. The context counts in millimetres of the page. */
  draw(context: CanvasRenderingContext2D, page: number): void {
    // Painted from back to front, so the frame that is hit first ends on top. The copy matters,
    // since reverse works in place and would turn the hit order at every draw.
    for (const frame of [...this.ContentControlObjects].reverse()) {
      const { OffsetX, OffsetY, transform } = frame;
      context.save();
      if (transform)
        context.transform(transform.sx, transform.shy, transform.shx, transform.sy, transform.tx, transform.ty);
      else context.translate(OffsetX, OffsetY);
      this.drawFrame(context, frame, page);
      context.restore();
    }
  }

  private drawFrame(context: CanvasRenderingContext2D, frame: CContentControlTrack, page: number): void {
    const { koef } = this;
    const { r, g, b } = frame.Color ?? usualColor;
    const [line, ground] = [`rgb(${r},${g},${b})`, `rgba(${r},${g},${b},0.12)`];
    const isIn = frame.state === ContentControlTrack.In;
    context.lineWidth = 1 / koef;
    context.strokeStyle = line;
    context.fillStyle = ground;
    // The ground of a hover frame ends up at 0.12 * 0.6 = 0.072 opacity. Cursor frames need full
    // opacity, as drawBox puts it back to 1.
    context.globalAlpha = isIn ? 1 : 0.6;
    context.beginPath();
    for (const outline of frame.outlines(page, koef)) outline.trace(context);
    if (isIn) context.stroke();
    else context.fill();
    if (!isIn) return;
    // Handled before the page of the header is checked, because a control may begin on one page
    // and end on another: the arrow belongs to the last part. Its index is one past the last
    // button.
    const arrow = frame.comboRect(koef);
    if (arrow && (frame.rects ?? frame.paths)!.at(-1)!.Page === page)
      this.drawButton(context, arrow, arrowIcon, line, lookOf(frame, frame.Buttons.length));
    if (frame.Pos.Page !== page) return;
    const handle = frame.CalculateMoveRect(koef, koef);
    if (handle) this.drawButton(context, handle, handleIcon, line, frame.visualState === 1 ? 'pressed' : 'plain');
    const name = frame.CalculateNameRect(koef, koef);
    if (name) this.drawName(context, name, frame.Name, line);
    for (const [index, rect] of frame.buttonRects(koef, koef).entries()) {
      const button = frame.Buttons[index]!;
      const look = lookOf(frame, index);
      if (typeof button === 'string') this.drawPluginButton(context, rect, button, line, look);
      else this.drawButton(context, rect, controlIcons[button] ?? controlIcons[CCButtonType.Image]!, line, look);
    }
    if (!frame.isLocked) return;
    // With 4 pixels for a millimetre the lock is 5 mm wide, or 3 mm for fingers. It stands on the
    // top edge, behind the title if there is one.
    const side = (this.isForFingers ? smallIcon : iconSize) / koef;
    const left = name ? name.X + name.W : frame.Pos.X;
    this.drawButton(context, { X: left, Y: frame.Pos.Y - side, W: side, H: side }, lockIcon, line, 'plain');
  }

  private drawBox(context: CanvasRenderingContext2D, { X, Y, W, H }: FrameRect, line: string, look: ButtonLook): void {
    context.fillStyle = look === 'pressed' ? line : '#fff';
    context.beginPath();
    context.rect(X, Y, W, H);
    context.fill();
    if (look === 'hovered') {
      context.globalAlpha = 0.15;
      context.fillStyle = line;
      // Fills the same path again as a thin tint over the white; the border below still uses that
      // path, too.
      context.fill();
      context.globalAlpha = 1;
    }
    context.stroke();
  }

  private drawButton(
    context: CanvasRenderingContext2D,
    rect: FrameRect,
    icon: string,
    line: string,
    look: ButtonLook,
  ): void {
    const { koef } = this;
    this.drawBox(context, rect, line, look);
    // The icon takes four fifths of the height, but the height counts for 20 pixels at most, so a
    // tall arrow box does not enlarge it. At koef 4 and a height of 5 mm, the scale is 0.8 * 5 /
    // 20 = 0.2, which makes the icon 4 mm wide.
    const scale = (0.8 * Math.min(rect.H, iconSize / koef)) / iconSize;
    context.save();
    context.translate(rect.X + (rect.W - iconSize * scale) / 2, rect.Y + (rect.H - iconSize * scale) / 2);
    context.scale(scale, scale);
    context.strokeStyle = look === 'pressed' ? '#fff' : line;
    Object.assign(context, { lineWidth: 1.6, lineCap: 'round', lineJoin: 'round' });
    context.stroke(new Path2D(icon));
    context.restore();
  }

  private drawPluginButton(
    context: CanvasRenderingContext2D,
    rect: FrameRect,
    button: string,
    line: string,
    look: ButtonLook,
  ): void {
    const { picture } = this.pluginButtons.find(button) ?? {};
    this.drawBox(context, rect, line, look);
    // A picture that is still loading, or has failed and so has no width, leaves just the box.
    // Once loaded, it triggers a repaint.
    if (!picture?.complete || !picture.naturalWidth) return;
    const [X, Y, W, H] = [rect.X + 0.1 * rect.W, rect.Y + 0.1 * rect.H, 0.8 * rect.W, 0.8 * rect.H];
    context.drawImage(picture, X, Y, W, H);
  }

  private drawName(context: CanvasRenderingContext2D, rect: FrameRect, name: string, line: string): void {
    const { koef } = this;
    this.drawBox(context, rect, line, 'plain');
    context.save();
    context.translate(rect.X, rect.Y + rect.H / 2);
    // From here on units are pixels, which the font size and the text offsets are given in.
    context.scale(1 / koef, 1 / koef);
    Object.assign(context, { font, textBaseline: 'middle', fillStyle: line });
    context.fillText(name, 4, 1);
    context.restore();
  }
}
