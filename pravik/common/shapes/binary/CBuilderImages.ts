import type { CBlipFill } from '../../format/fills/CBlipFill.ts';

/** A picture that came by a full address: it gets its new id when it has been fetched. */
export class CBuilderImages {
  ImageShape: object | null = null;
  SpPr: object | null = null;
  Ln: object | null = null;
  TextPr: object | null = null;
  ParaTextPr: object | null = null;
  Run: object | null = null;
  Paragraph: object | null = null;
  Bullet: object | null = null;
  /** Other addresses of the same picture. */
  AdditionalUrls: string[] = [];

  constructor(
    readonly BlipFill: CBlipFill,
    readonly Url: string,
  ) {}

  SetUrl(id: string): void {
    this.BlipFill.RasterImageId = id;
  }
}
