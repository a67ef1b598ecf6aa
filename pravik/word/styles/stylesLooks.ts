/*
 * Tells which ready-made look the tables of contents and of figures have at the moment. A kind is
 * tried by building a fresh style with its preset and comparing that with the style in the sheet.
 * The first kind that matches is the answer, and `Current` is the answer when none does. For
 * contents, all nine levels must match one and the same kind, so a single changed level is enough
 * to give `Current`.
 */
import { c_oKweTOCStylesType, c_oKweTOFStylesType } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CStyle } from './CStyle.ts';
import type { CStyles } from './CStyles.ts';

const contentLevels = 9;

const { Simple, Standard, Modern, Classic, Web } = c_oKweTOCStylesType;
const contentKinds = [Simple, Standard, Modern, Classic, Web] as const;
const figures = c_oKweTOFStylesType;
const figureKinds = [
  figures.Classic,
  figures.Distinctive,
  figures.Centered,
  figures.Formal,
  figures.Simple,
  figures.Web,
] as const;

/** Whether a style looks as if it were made by a preset. */
function isMadeBy(styles: CStyles, styleId: string | null, make: (style: CStyle) => void): boolean {
  const style = styles.Get(styleId);
  const document = styles.LogicDocument;
  // A style that is not in the sheet matches no preset.
  if (!document || !style) return false;
  // The trial style is built and compared with history off, and the `finally` turns it on again
  // even when `make` throws.
  document.TurnOffHistory();
  try {
    const fresh = new CStyle();
    // These four come from the style itself, so that a renamed or rebased style can still match.
    fresh.Clear(style.Name, style.BasedOn, style.Next, style.Type);
    make(fresh);
    return fresh.IsEqual(style);
  } finally {
    document.TurnOnHistory();
  }
}

/** Which of the ready-made looks the tables of contents and of figures have. */
export const stylesLooks = methodsOf<CStyles>()({
  GetTOCStylesType(): number {
    return contentKinds.find((kind) => this.private_CheckTOCStyles(kind)) ?? c_oKweTOCStylesType.Current;
  },

  private_CheckTOCStyles(kind: number): boolean {
    return Array.from({ length: contentLevels }, (_, level) => level).every((level) =>
      this.private_CheckTOCStyle(level, kind),
    );
  },

  private_CheckTOCStyle(level: number, kind: number): boolean {
    return isMadeBy(this, this.GetDefaultTOC(level), (style) => style.CreateTOC(level, kind));
  },

  GetTOFStyleType(): number {
    return figureKinds.find((kind) => this.private_CheckTOFStyle(kind)) ?? figures.Current;
  },

  private_CheckTOFStyle(kind: number): boolean {
    return isMadeBy(this, this.GetDefaultTOF(), (style) => style.CreateTOF(kind));
  },
});
