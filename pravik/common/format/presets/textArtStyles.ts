/*
 * Builds the ready-made looks of letters, each a fill and an outline in colours of the theme's
 * palette. The table holds nothing but palette indices; fillOf turns the first entry of a look
 * into a solid, gradient or empty fill, and textArtStyles adds the outline. Each call makes new
 * style objects, so changing a returned style leaves the table as it is.
 */
import { c_oKweFill } from '../../base/codes/drawing.ts';
import { mmPerPoint } from '../../base/units.ts';
import { CreateKweGradFillByIndex, kwe_CFillSolid, kwe_CShapeFill } from '../interface/fills.ts';
import { CreateKweColorByIndex } from '../interface/kwe_CColor.ts';
import { kwe_TextArtProperties } from '../interface/shapeProperties.ts';
import { c_oKweStrokeType, kwe_CStroke } from '../interface/strokes.ts';

/** Places in the palette of the theme: each colour has itself and five shades. */
const shades = 6;
const [background, text, accent] = [0, shades, 4 * shades];
const [lighter, darker] = [3, 4];
const downward = 90 * 60_000;

/** A colour of the palette, two for a gradient, or none. */
type Look = readonly [fill: number | readonly [number, number] | null, line?: number];

/**
 * Accents count from 1. The second accent in its lighter shade is 24 + 1 * 6 + 3 = 33.
 */
const accentAt = (number: number, shade = 0): number => accent + (number - 1) * shades + shade;

const looks: readonly Look[] = [
  [text],
  [accentAt(1)],
  [accentAt(2)],
  [accentAt(4)],
  [accentAt(5)],
  [background, accentAt(1)],
  [background, accentAt(2)],
  [background, accentAt(5)],
  [accentAt(1, lighter), accentAt(1)],
  [accentAt(2, lighter), accentAt(2)],
  [accentAt(6, lighter), accentAt(6)],
  [[accentAt(1), accentAt(1, darker)]],
  [[accentAt(4), accentAt(2)]],
  [[accentAt(5), accentAt(6)]],
  [[text, accentAt(3)], background],
  [null, text],
  [null, accentAt(1)],
  [null, accentAt(2)],
];

function fillOf(look: Look[0]): kwe_CShapeFill {
  // Only a pair is left here; it is spread into the two colour indices that go before the angle.
  if (look !== null && typeof look !== 'number') return CreateKweGradFillByIndex(...look, downward);
  const fill = new kwe_CShapeFill();
  fill.type = look === null ? c_oKweFill.FILL_TYPE_NOFILL : c_oKweFill.FILL_TYPE_SOLID;
  if (look !== null) fill.fill = Object.assign(new kwe_CFillSolid(), { color: CreateKweColorByIndex(look) });
  return fill;
}

/** The looks of letters that are offered as a whole, in the colours of the theme. */
export const textArtStyles = (): kwe_TextArtProperties[] =>
  looks.map(([fill, line]) => {
    const style = new kwe_TextArtProperties();
    style.Fill = fillOf(fill);
    style.Line = new kwe_CStroke();
    style.Line.type = line === undefined ? c_oKweStrokeType.STROKE_NONE : c_oKweStrokeType.STROKE_COLOR;
    // The background has index 0, which is a valid line colour, so the test must be for undefined
    // and not for a falsy value.
    if (line !== undefined) {
      style.Line.color = CreateKweColorByIndex(line);
      style.Line.width = mmPerPoint;
    }
    return style;
  });
