import { type Contour, sectionsOf } from '../../common/shapes/create/contours.ts';
import type { Point } from '../../common/shapes/geometry/curves.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CTiming } from '../model/CTiming.ts';
import type { Slide } from '../model/Slide.ts';
import { EffectSequences } from './EffectSequences.ts';
import { motionPath } from './effects.ts';

/** Files number the usual ways; one that people have drawn is none of these. */
const drawnByHand = 0;

/** Lets the middle of a drawing move along a line that was drawn on the slide, at a click of its own behind all other effects. */
export function addCustomPath(slide: Slide, drawing: CGraphicObjectBase, line: Contour): void {
  const number = drawing.getFormatId();
  const { width, height } = slide.getSize();
  const [first] = line.points;
  if (!number || !first || !width || !height) return;
  const place = ({ x, y }: Point): string => {
    const across = (x - drawing.x - drawing.extX / 2) / width;
    const down = (y - drawing.y - drawing.extY / 2) / height;
    return `${+across.toFixed(5)} ${+down.toFixed(5)}`;
  };
  const sections = Array.from(sectionsOf(line), ([from, to]) =>
    from.after || to.before
      ? `C ${place(from.after ?? from)} ${place(to.before ?? to)} ${place(to)}`
      : `L ${place(to)}`,
  );
  const path = [`M ${place(first)}`, ...sections, ...(line.isClosed ? ['Z'] : [])].join(' ');
  const sequences = new EffectSequences(slide.timing?.source ?? '');
  const own = sequences.sequenceOf(null);
  const effect = sequences.createEffect(number, motionPath(drawnByHand, path), 'clickEffect');
  slide.setTiming((slide.timing ?? new CTiming()).withSource(sequences.append(own, effect)));
}
