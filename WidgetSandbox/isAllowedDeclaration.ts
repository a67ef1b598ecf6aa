/*
 * Judges one CSS declaration in stages, each of which may settle the answer. The name must be
 * known and the value must split into harmless tokens; a custom property needs no more than that.
 * Other properties then pass the keyword lists and the refused keywords, and last the rules for
 * their own name in `isAllowedValue`. The order matters, because the early acceptances skip all
 * later stages.
 */
import {
  allowedFilters,
  globalKeywords,
  isDeferred,
  isFamilyList,
  isHarmless,
  isNumber,
  overflowAliases,
  refusedKeywords,
  refusedTransforms,
  startsFamilies,
} from './policy.ts';
import { isKnownProperty, keywordOnly } from './properties.ts';
import { someToken, type Token, textOf, tokenize } from './tokens.ts';

/** Decides whether a widget may use a CSS declaration. */
export function isAllowedDeclaration(property: unknown, value: unknown): boolean {
  const name = textOf(property).trim().toLowerCase();
  const text = textOf(value).trim();
  // Within a style element this end tag counts even in a string or a comment.
  if (!isKnownProperty(name) || /<\/style/i.test(text)) return false;
  const tokens = tokenize(text);
  if (!tokens || tokens.length === 0 || !isHarmless(tokens)) return false;
  if (name.startsWith('--')) return true;

  const words = tokens.filter((token) => token.kind === 'ident').map((token) => token.value.toLowerCase());
  // A value of one token that is no name leaves `words` empty, so `visibility: "hidden"` has no
  // keyword and fails the list below.
  const keyword = tokens.length === 1 ? words[0] : undefined;
  // The keyword lists do not repeat these words, so `visibility: unset` would be refused if this
  // came later.
  if (keyword !== undefined && globalKeywords.has(keyword)) return true;

  const deferred = isDeferred(tokens);
  const keywords = keywordOnly.get(name);
  // A reference skips the list, so `visibility: var(--seen)` passes, but `cursor: var(--c)` is
  // still stopped by the next check.
  if (keywords && !deferred && !(keyword !== undefined && keywords.has(keyword))) return false;

  // Behind a reference (`position: var(--p, fixed)`) a refused keyword could not be seen.
  const refused = refusedKeywords.get(overflowAliases.has(name) ? 'overflow' : name);
  if (refused && (deferred || words.some((word) => refused.has(word)))) return false;

  return isAllowedValue(name, tokens, words, deferred);
}

function isAllowedValue(name: string, tokens: Token[], words: string[], deferred: boolean): boolean {
  switch (name) {
    case 'background':
    case 'background-clip':
      return !words.includes('text');
    case 'transform':
      // Function names are compared as they come, so the tokens must carry them in lower case.
      return !someToken(tokens, (token) => token.kind === 'func' && refusedTransforms.has(token.value));
    case 'rotate':
      return !words.some((word) => /^[xyz]$/.test(word)) && tokens.filter(isNumber).length <= 1;
    case 'translate':
    case 'scale':
      // The inside of a function lies in its `args`, so `10px calc(1px + 2px)` counts as two.
      return tokens.filter((token) => token.kind !== 'delim').length <= 2;
    case 'filter':
    case 'backdrop-filter':
    case '-webkit-backdrop-filter':
      return tokens.every(
        ({ kind, value }) => kind !== 'url' && (kind !== 'func' || value === 'var' || allowedFilters.has(value)),
      );
    case 'font-family':
      return deferred || isFamilyList(tokens);
    case 'font': {
      const start = tokens.findIndex(startsFamilies);
      // In `12px serif, 3` the families start at `serif`, and the `3` is then refused.
      return deferred || start < 0 || isFamilyList(tokens.slice(start));
    }
    default:
      return true;
  }
}
