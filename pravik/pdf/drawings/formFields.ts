/*
 * Makes the shapes that stand for form fields while a page is edited, and turns them into what the
 * file gets. A new field becomes a locked box or ellipse, which is then tied to its field and
 * labelled with its name. Later its place and colors are read back from the shape, since people
 * may have changed them. The last two functions tell such shapes from ordinary drawings.
 */
import {
  text_fit_No,
  VERTICAL_ANCHOR_TYPE_CENTER,
  VERTICAL_ANCHOR_TYPE_TOP,
} from '../../common/base/codes/binary/presentationBinary.ts';
import { g_dKoef_mm_to_pt } from '../../common/base/units.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import { CreateSolidFillRGB } from '../../common/format/fills/createFill.ts';
import { CLn } from '../../common/format/lines/CLn.ts';
import { fUpdateLocksValue, LOCKS_MASKS, type LockName } from '../../common/format/shape/locks.ts';
import { CBodyPr } from '../../common/format/text/CBodyPr.ts';
import { CTextFit } from '../../common/format/text/CTextFit.ts';
import { g_oDefaultCultureInfo, getShortDateFormat } from '../../common/numbers/culture.ts';
import { createOutline } from '../../common/shapes/create/createShape.ts';
import { CreateGeometry } from '../../common/shapes/geometry/presets.ts';
import type { NewField, NewFieldKind, PlacedField } from '../library/types.ts';
import type { CPDFPage } from '../model/CPDFPage.ts';
import { CPdfShape } from './kinds.ts';

// Places to fill in, as people draw them: shapes that say what they ask for.

type Size = readonly [width: number, height: number];

/** In millimetres. */
const sizes: Readonly<Record<NewFieldKind, Size>> = {
  text: [60, 7],
  date: [32, 7],
  check: [5, 5],
  radio: [5, 5],
  combo: [60, 7],
  list: [60, 20],
  signature: [60, 15],
};
const sizeWithLines: Size = [90, 25];
/**
 * The table of sizes is also the list of kinds. `hasOwn` keeps out inherited names such as
 * 'toString'.
 */
export const isFieldKind = (kind: string): kind is NewFieldKind => Object.hasOwn(sizes, kind);
/**
 * Lines go before the kind: a text field is 60 by 7, but 90 by 25 with lines.
 */
export const sizeOf = ({ kind, hasLines }: NewField): Size => (hasLines ? sizeWithLines : sizes[kind]);

/** EMU. */
const lineWidth = 6350;
const groundColor = [238, 243, 255] as const;
const inkColor = [110, 120, 140] as const;
const labelSize = 9;

const isSmall = ({ kind }: NewField): boolean => kind === 'check' || kind === 'radio';

/** Has a shape say what it asks for. */
export function labelField(shape: CPdfShape, field: NewField): void {
  // Comes before the return below, so that small fields are fields with a name, too; they only get
  // no text inside.
  shape.setFormField(field);
  shape.getCNvProps()?.setName(field.name);
  if (isSmall(field)) return;
  const body = shape.createTextBody();
  const bodyPr = Object.assign(new CBodyPr(), { lIns: 1, tIns: 0.5, rIns: 1, bIns: 0 });
  bodyPr.anchor = field.hasLines || field.kind === 'list' ? VERTICAL_ANCHOR_TYPE_TOP : VERTICAL_ANCHOR_TYPE_CENTER;
  bodyPr.textFit = new CTextFit(text_fit_No);
  body.setBodyPr(bodyPr);
  const paragraph = body.content.GetFirstParagraph()!;
  const run = paragraph.createRun();
  run.AddText(field.name);
  run.SetFontSize(labelSize);
  run.Set_Unifill(CreateSolidFillRGB(...inkColor));
  // Position 0 puts the label ahead of whatever the paragraph holds already.
  paragraph.AddToContent(0, run);
}

export function createField(field: NewField, x: number, y: number): CPdfShape {
  const [width, height] = sizeOf(field);
  const geometry = CreateGeometry(field.kind === 'radio' ? 'ellipse' : 'rect');
  // The cast rests on `kinds.ts`, which registers `CPdfShape` as the class that is made for
  // shapes.
  const shape = createOutline(geometry, field.name, { x, y, width, height }) as CPdfShape;
  const line = new CLn();
  line.w = lineWidth;
  line.setFill(CreateSolidFillRGB(...inkColor));
  shape.spPr!.setFill(CreateSolidFillRGB(...groundColor));
  shape.spPr!.setLn(line);
  const locks: readonly LockName[] = ['noGrp', 'noRot', 'noTextEdit', 'noEditPoints', 'noChangeShapeType'];
  // The locks are gathered into one number, starting from 0, and set in a single call.
  shape.setLocks(locks.reduce((sum, lock) => fUpdateLocksValue(sum, LOCKS_MASKS[lock], true), 0));
  labelField(shape, field);
  return shape;
}

const pointsOf = (length: number): number => length * g_dKoef_mm_to_pt;

/** The field as it goes into the file, with the place and the colors that people have given it. */
export function placedField(shape: CPdfShape): PlacedField {
  // The frame, the brush and the pen are read after this, so that they follow the latest changes.
  shape.recalculate();
  const { x, y, extX, extY } = shape.getFrame();
  const colorOf = (fill: CUniFill | null | undefined): PlacedField['line'] => {
    if (!fill?.isVisible()) return null;
    const { R, G, B } = fill.getRGBAColor();
    return [R, G, B];
  };
  // The rectangle is two corners, not a corner and a size: 60 mm of width at x 10 mm give about
  // 28.3 and 198.4 points.
  return {
    ...shape.formField!,
    rect: [pointsOf(x), pointsOf(y), pointsOf(x + extX), pointsOf(y + extY)],
    ground: colorOf(shape.brush),
    line: colorOf(shape.pen?.Fill),
    dateFormat: getShortDateFormat().replaceAll('/', g_oDefaultCultureInfo.DateSeparator),
  };
}

/**
 * Only the top level of the page is searched; the lock `noGrp` is there to keep fields out of
 * groups.
 */
export const formFieldsOn = ({ cSld }: CPDFPage): CPdfShape[] =>
  cSld.spTree.filter((drawing): drawing is CPdfShape => drawing instanceof CPdfShape && drawing.formField !== null);

/** Whether there is something to be painted on a page: fields have a look of their own in the file. */
export const hasDrawings = (page: CPDFPage): boolean => page.cSld.spTree.length > formFieldsOn(page).length;
