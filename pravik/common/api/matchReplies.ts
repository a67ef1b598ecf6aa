import type { kwe_CCommentData } from './kwe_CCommentData.ts';

/** When something was said, in milliseconds of universal time as text, and what. */
type Said = readonly [moment: string, text: string];

/**
 * Which of the answers that a comment had are those that the interface gives back. Those that say the same are the same; of
 * the others, those of the same moment.
 */
export function matchReplies<Known>(
  replies: readonly kwe_CCommentData[],
  known: readonly Known[],
  saidBy: (one: Known) => Said,
): Map<kwe_CCommentData, Known> {
  const left = [...known];
  const matches = new Map<kwe_CCommentData, Known>();
  for (const isSameText of [true, false])
    for (const reply of replies) {
      if (matches.has(reply)) continue;
      const index = left.findIndex((one) => {
        const [moment, text] = saidBy(one);
        return moment === reply.kwe_getQuorvaneTime() && (!isSameText || text === reply.kwe_getText());
      });
      if (index >= 0) matches.set(reply, left.splice(index, 1)[0]!);
    }
  return matches;
}
