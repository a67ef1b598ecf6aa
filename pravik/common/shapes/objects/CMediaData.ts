import { VIDEO_FILE } from '../../format/shape/nonVisual.ts';
import type { Rect } from '../../graphics/types.ts';
import type { CImageShape } from './CImageShape.ts';

interface PlainRect {
  toObject(): Rect;
}

/** What the player of films and sounds gets, in this order of keys. */
export const CreateMediaData = () => ({
  DrawingId: null as string | null,
  FullScreen: null as boolean | null,
  Mute: null as boolean | null,
  IsVideo: null as boolean | null,
  Volume: null as number | null,
  StartTime: null as number | null,
  EndTime: null as number | null,
  FrameRect: null as Rect | null,
  ControlRect: null as Rect | null,
  DrawingTransform: null,
  MediaFile: null as string | null,
  From: null as number | null,
});

export interface PlayerData extends ReturnType<typeof CreateMediaData> {
  Rotation: number;
  FlipH: boolean;
  FlipV: boolean;
  IsSelected: boolean;
  Theme: string | undefined;
}

/** How a film or a sound is played, as the animation of its slide says. */
export interface MediaSettings {
  isFullScreen?: boolean;
  isMuted?: boolean;
  /** From 0 to 100. */
  volume?: number;
  /** On how many slides it is heard, with its own. */
  slides?: number;
  /** It starts over at its end. */
  isRepeated?: boolean;
  /** A sound whose picture the audience does not see. */
  isUnseen?: boolean;
}

const milliseconds = (text: string | null | undefined): number => Math.max(0, Number.parseFloat(text ?? '') || 0);

/** The film or the sound of a picture. */
export class CMediaData {
  constructor(
    private readonly drawing: CImageShape,
    private readonly settings: MediaSettings = {},
  ) {}

  isValid(): boolean {
    return this.drawing.getMediaFileName() !== null;
  }
  getDrawing(): CImageShape {
    return this.drawing;
  }
  isFullScreen(): boolean {
    return this.settings.isFullScreen === true;
  }
  isMute(): boolean {
    return this.settings.isMuted === true;
  }
  isVideo(): boolean {
    const type = this.drawing.nvPicPr?.nvPr?.unimedia?.type;
    return type === VIDEO_FILE;
  }
  getVol(): number {
    return this.settings.volume ?? 100;
  }
  /** On how many slides it is heard, with its own. */
  getSlideCount(): number {
    return this.settings.slides ?? 1;
  }
  isRepeated(): boolean {
    return this.settings.isRepeated === true;
  }
  isUnseen(): boolean {
    return this.settings.isUnseen === true;
  }
  /** The milliseconds that are left out at the start. */
  getStartTime(): number {
    return milliseconds(this.drawing.nvPicPr?.nvPr?.unimedia?.start);
  }
  /** The same at the end. */
  getEndTime(): number {
    return milliseconds(this.drawing.nvPicPr?.nvPr?.unimedia?.end);
  }
  getName(): string | null {
    return this.drawing.getMediaFileName();
  }

  /** The file as the document names it: one of its own, or an address elsewhere, which nobody asks by himself. */
  getFile(): string {
    return this.drawing.nvPicPr?.nvPr?.unimedia?.media ?? '';
  }

  getPlayerData(oFrameRect: PlainRect, oControlRect: PlainRect): PlayerData | null {
    if (!this.isValid()) return null;
    const { drawing } = this;
    const skin = (globalThis as { GlobalSkin?: { Type?: string } }).GlobalSkin;
    return {
      ...CreateMediaData(),
      DrawingId: drawing.Id,
      FullScreen: this.isFullScreen(),
      Mute: this.isMute(),
      IsVideo: this.isVideo(),
      Volume: this.getVol(),
      StartTime: this.getStartTime(),
      EndTime: this.getEndTime(),
      FrameRect: oFrameRect.toObject(),
      ControlRect: oControlRect.toObject(),
      MediaFile: this.getName(),
      From: 0,
      Rotation: drawing.getFullRotate(),
      FlipH: drawing.getFullFlipH(),
      FlipV: drawing.getFullFlipV(),
      IsSelected: drawing.selected,
      Theme: skin?.Type,
    };
  }
}
