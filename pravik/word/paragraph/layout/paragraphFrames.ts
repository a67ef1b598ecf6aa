import { linerule_AtLeast, linerule_Exact } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { Paragraph } from '../Paragraph.ts';

/** Borders of a frame keep this far away from it. */
const borderGap = 1;

/** Neighbours with the same frame properties stand in one frame. */
export const paragraphFrames = methodsOf<Paragraph>()({
  /** The paragraph itself, those before it from the nearest on, those behind it. After layout they are in order. */
  Internal_Get_FrameParagraphs(): Paragraph[] {
    const known = this.CalculatedFrame?.GetParagraphs() as Paragraph[] | undefined;
    if (known?.length) return known;
    const frame = this.Get_FramePr();
    if (!frame) return [];
    const members: Paragraph[] = [this];
    for (const side of ['Prev', 'Next'] as const) {
      for (let other = this[side] as Paragraph | null; other?.IsParagraph(); other = other[side] as Paragraph | null) {
        if (!other.Get_FramePr()?.Is_Equal(frame)) break;
        members.push(other);
      }
    }
    return members;
  },

  /** The box of a frame with the borders of its paragraphs. */
  Get_FrameBounds(x: number, y: number, w: number, h: number): { X: number; Y: number; W: number; H: number } {
    const members = this.Internal_Get_FrameParagraphs();
    let [left, right, bottom] = [x, x + w, y + h];
    for (const member of members) {
      const { Brd, Ind } = member.Get_CompiledPr2(false).ParaPr;
      if (Brd.Left && !Brd.Left.IsNone())
        left = Math.min(left, x - ((Brd.Left.Size ?? 0) + Brd.Left.Space + borderGap));
      if (Brd.Right && !Brd.Right.IsNone()) {
        const edge = Math.max(x + w, x + w - (Ind.Right ?? 0));
        right = Math.max(right, edge + (Brd.Right.Size ?? 0) + Brd.Right.Space + borderGap);
      }
    }
    const border = members.at(-1)?.Get_CompiledPr2(false).ParaPr.Brd.Bottom;
    const frame = this.Get_FramePr();
    const isGrowing = frame?.HRule !== linerule_Exact && (frame?.HRule !== linerule_AtLeast || h >= (frame.H ?? 0));
    if (border && !border.IsNone() && isGrowing) bottom += (border.Size ?? 0) + border.Space;
    return { X: left, Y: y, W: right - left, H: bottom - y };
  },
});
