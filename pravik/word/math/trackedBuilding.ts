import { c_oKweMathInputType } from '../../common/base/codes/equations.ts';
import { reviewtype_Add, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { CMathContent } from './content/CMathContent.ts';
import { GetConvertContent } from './input/ConvertTokens.ts';
import { unicodeInput } from './input/inputKinds.ts';
import type { MathArgument } from './input/model.ts';
import { MathTextAndStyles } from './input/text/MathTextAndStyles.ts';

/** Reads the text of an argument, or another one that is to take its place. */
export function buildUp(content: CMathContent, inputType: number, text?: string): void {
  // What was written as text is read in the form in which it was.
  const form = text === undefined ? (content.getTextForm() ?? inputType) : inputType;
  const source = text ?? content.GetTextOfElement(new MathTextAndStyles(form === c_oKweMathInputType.LaTeX, true));
  content.Remove_FromContent(0, content.Content.length);
  content.CurPos = 0;
  GetConvertContent(form, source, content as unknown as MathArgument);
}

const holdsRemoved = ({ Content }: CMathContent): boolean =>
  Content.some(
    (item) => item.GetReviewType() === reviewtype_Remove || (!item.IsRun() && item.Content.some(holdsRemoved)),
  );

const copyOf = (content: CMathContent, isWithChanges: boolean): CMathContent => {
  const copy = content.createLike();
  content.CopyTo(copy, false, { CopyReviewPr: isWithChanges });
  return copy;
};

/** What the person has just written goes without a trace. */
function strike(content: CMathContent): void {
  for (const item of [...content.Content]) {
    if (item.IsRun()) {
      if (item.CanDeleteInReviewMode()) content.Remove_FromContent(content.Content.indexOf(item), 1);
      else item.SetReviewType(reviewtype_Remove, true);
    } else if (item.markRemoved()) for (const argument of item.Content) strike(argument);
    else content.Remove_FromContent(content.Content.indexOf(item), 1);
  }
}

const textOf = (content: CMathContent): string => content.GetTextOfElement().GetText();

/**
 * Whether what is to be built of the text while somebody types also holds for the letters that stay. Else it remains text, and
 * is built up when the person asks for that.
 */
export function mayBuild(content: CMathContent, build: (content: CMathContent) => void): boolean {
  if (!holdsRemoved(content)) return true;
  const isSame = (): boolean => {
    const [left, tried] = [copyOf(content, false), copyOf(content, true)];
    tried.CurPos = content.CurPos;
    const [own, copy] = [content, tried].map(({ Content, CurPos }) => Content[CurPos]);
    if (own?.IsRun() && copy?.IsRun()) copy.State.ContentPos = own.State.ContentPos;
    build(tried);
    const built = copyOf(tried, false);
    for (const one of [left, built]) buildUp(one, unicodeInput);
    return textOf(left) === textOf(built);
  };
  return ExecuteNoHistory(isSame, null, []);
}

/**
 * Builds up the text of an equation. Tracked changes may have removed signs that tell what belongs together, and letters go
 * along as removed ones only where that makes no difference. Else all of the text stays as removed, and what comes of the
 * letters that are left is new.
 */
export function buildTracked(content: CMathContent, build: (content: CMathContent) => void): void {
  if (!holdsRemoved(content)) {
    build(content);
    return;
  }
  const isSame = ExecuteNoHistory(
    () => {
      const [left, tried] = [copyOf(content, false), copyOf(content, true)];
      for (const copy of [left, tried]) build(copy);
      return textOf(left) === textOf(copyOf(tried, false));
    },
    null,
    [],
  );
  if (isSame) {
    build(content);
    return;
  }
  const left = copyOf(content, false);
  build(left);
  const built = left.takeItems();
  for (const item of built) item.SetReviewType(reviewtype_Add);
  strike(content);
  content.Concat_ToEnd(built);
}
