/*
 * Describes what a cell is filled with: a pattern with two colours, or a gradient with a list of
 * stops. While a file is read, `Fill` creates the matching kind for a child element, lets it take
 * its attributes and returns it, and that object then handles the colours or stops inside.
 * Questions about the result, such as the colour behind the text, go back through `Fill`, which
 * looks at the pattern before the gradient. For differential formats, `fixForDxf` has to run once
 * after the colours have been read.
 */
import { c_oKwePatternType } from '../../common/base/codes/cellFormatting.ts';
import { byte, double, given, list } from '../../common/base/records/kinds.ts';
import type { AttributeGetter } from '../../common/xml/EasySAXParser.ts';
import type { ParseContext } from '../../common/xml/SaxParserBase.ts';
import { type Color, color } from './colors.ts';
import { FromXml_ST_GradientType, FromXml_ST_PatternType } from './enumerations.ts';
import { absent, formatPart, part, propertiesOf } from './formatPart.ts';
import { attributesOf, getColorFromXml, getNumFromXml } from './xmlValues.ts';

/** The patterns by the numbers that the interface has for them: those of drawings. */
export const interfacePatterns: Readonly<Record<number, number>> = {
  [-1]: c_oKwePatternType.Solid,
  8: c_oKwePatternType.DarkDown,
  9: c_oKwePatternType.DarkHorizontal,
  10: c_oKwePatternType.DarkUp,
  11: c_oKwePatternType.DarkVertical,
  20: c_oKwePatternType.LightDown,
  21: c_oKwePatternType.LightHorizontal,
  22: c_oKwePatternType.LightUp,
  23: c_oKwePatternType.LightVertical,
  27: c_oKwePatternType.Gray0625,
  28: c_oKwePatternType.Gray125,
  29: c_oKwePatternType.LightGray,
  30: c_oKwePatternType.LightTrellis,
  33: c_oKwePatternType.MediumGray,
  35: c_oKwePatternType.DarkGray,
  41: c_oKwePatternType.DarkGrid,
  43: c_oKwePatternType.LightGrid,
};

/** A solid fill shows `fgColor` alone. */
export class PatternFill extends formatPart({
  patternType: absent(byte),
  fgColor: absent(color),
  bgColor: absent(color),
}) {
  /**
   * Both colours get the same value, so the exchange in `fixForDxf` leaves such a fill as it is.
   */
  fromColor(value: Color): void {
    this.patternType = c_oKwePatternType.Solid;
    this.fgColor = value;
    this.bgColor = value;
  }

  kwe_setType(type: number): void {
    // A number without an entry becomes DarkTrellis instead of failing; -1 gives Solid and 28
    // gives Gray125. The colours stay as they were.
    this.patternType = interfacePatterns[type] ?? c_oKwePatternType.DarkTrellis;
  }

  /** Whether the fill shows a pattern, or nothing but one colour. */
  isSolid(): boolean {
    return this.patternType === c_oKwePatternType.Solid;
  }

  readAttributes(attributes: AttributeGetter): void {
    const type = FromXml_ST_PatternType(attributesOf(attributes)['patternType'] ?? '');
    // An unknown or missing type leaves the earlier one, which is null for a new fill; `fixForDxf`
    // relies on that null.
    if (type >= 0) this.patternType = type;
  }

  onStartNode(name: string, attributes: AttributeGetter): null {
    if (name === 'fgColor') this.fgColor = getColorFromXml(attributes);
    else if (name === 'bgColor') this.bgColor = getColorFromXml(attributes);
    return null;
  }

  /**
   * No type and the type None both count as empty, even where colours are set. `CellXfs.merge`
   * uses this to let the weaker format's fill show through.
   */
  notEmpty(): boolean {
    return this.patternType !== null && this.patternType !== c_oKwePatternType.None;
  }
}

/**
 * Filled in two steps: `GradientFill` sets the position when it meets the element, and the colour
 * follows from the child element.
 */
export class GradientStop extends formatPart({ position: absent(double), color: absent(color) }) {
  onStartNode(name: string, attributes: AttributeGetter): null {
    if (name === 'color') this.color = getColorFromXml(attributes);
    return null;
  }
}

export class GradientFill extends formatPart({
  type: absent(byte),
  degree: absent(double),
  left: absent(double),
  right: absent(double),
  top: absent(double),
  bottom: absent(double),
  stop: given(list(part<GradientStop>(() => GradientStop)), () => []),
}) {
  static readonly Properties = propertiesOf('type', 'degree', 'left', 'right', 'top', 'bottom', 'stop');

  readAttributes(attributes: AttributeGetter): void {
    const values = attributesOf(attributes);
    const type = FromXml_ST_GradientType(values['type'] ?? '');
    if (type >= 0) this.type = type;
    // These five are assigned on each call, whether or not the element names them, unlike the type
    // above.
    for (const name of ['degree', 'left', 'right', 'top', 'bottom'] as const) this[name] = getNumFromXml(values[name]);
  }

  onStartNode(name: string, attributes: AttributeGetter): GradientStop | null {
    if (name !== 'stop') return null;
    const stop = new GradientStop();
    stop.position = getNumFromXml(attributesOf(attributes)['position']);
    // Stops stay in the order of the file and are not sorted by position, so the first one read is
    // the one that `Fill.bg` uses.
    this.stop.push(stop);
    return stop;
  }
}

export class Fill extends formatPart({
  patternFill: absent(part<PatternFill>(() => PatternFill)),
  gradientFill: absent(part<GradientFill>(() => GradientFill)),
}) {
  onStartNode(name: string, attributes: AttributeGetter): ParseContext | null {
    if (name === 'patternFill') {
      this.patternFill = new PatternFill();
      this.patternFill.readAttributes(attributes);
      return this.patternFill;
    }
    if (name !== 'gradientFill') return null;
    this.gradientFill = new GradientFill();
    this.gradientFill.readAttributes(attributes);
    return this.gradientFill;
  }

  fromColor(value: Color | null): void {
    // Both kinds are cleared first, so an earlier gradient can't remain beside the new colour.
    // With null the fill ends up without either and `notEmpty` is false.
    this.gradientFill = null;
    this.patternFill = null;
    if (!value) return;
    this.patternFill = new PatternFill();
    this.patternFill.fromColor(value);
  }

  /** The colour behind the cell's text: of a pattern, the one that it is drawn on. */
  bg(): Color | null {
    if (this.patternFill) {
      // A pattern that is present but empty ends the search here, without a look at the gradient.
      if (!this.patternFill.notEmpty()) return null;
      // Solid gives `fgColor`, while Gray125, for example, gives `bgColor`. Either can be null.
      return this.patternFill.isSolid() ? this.patternFill.fgColor : this.patternFill.bgColor;
    }
    return this.gradientFill?.stop[0]?.color ?? null;
  }

  notEmpty(): boolean {
    // A gradient counts by being there, even without stops.
    return (this.patternFill?.notEmpty() ?? false) || this.gradientFill !== null;
  }

  /** Differential formats name the colours of a solid fill the other way round, and need not say that it is one. */
  fixForDxf(): void {
    // Changes the pattern in place, and a second call would swap the colours back.
    const { patternFill } = this;
    if (!patternFill) return;
    const { patternType, fgColor, bgColor } = patternFill;
    // Real patterns such as Gray125 keep their colours where they are.
    if (patternType !== null && patternType !== c_oKwePatternType.None && patternType !== c_oKwePatternType.Solid)
      return;
    // Without a type but with `bgColor` red, the fill becomes Solid with `fgColor` red, which `bg`
    // then returns. With neither type nor colours it stays without a type and so remains empty.
    if (patternType === null && (fgColor || bgColor)) patternFill.patternType = c_oKwePatternType.Solid;
    patternFill.fgColor = bgColor;
    patternFill.bgColor = fgColor;
  }
}
