import { CCommentData } from './CCommentData.ts';

// People change and answer one comment at the same time. What each has said stays.

/** What is said keeps its time, whoever changes the words. Some have the same, or none. */
function byTime(replies: readonly CCommentData[]): Map<string, CCommentData> {
  const named = new Map<string, CCommentData>();
  for (const reply of replies) {
    let name = reply.m_sTime;
    while (named.has(name)) name += '+';
    named.set(name, reply);
  }
  return named;
}

/** What was said, without what follows from it: some files have names for it, which are given when they are made. */
const wordsOf = (data: CCommentData): CCommentData =>
  Object.assign(new CCommentData(), data, { m_aReplies: [], m_bSolved: false, m_sGuid: '' });
const areSameWords = (data: CCommentData, other: CCommentData): boolean => wordsOf(data).IsEqual(wordsOf(other));

/** Whether somebody has changed or answered what was said. */
export function isGoneOn(data: CCommentData, old: CCommentData): boolean {
  const before = byTime(old.m_aReplies);
  const isNew = ([time, reply]: [string, CCommentData]): boolean => {
    const known = before.get(time);
    return !known || isGoneOn(reply, known);
  };
  return !areSameWords(data, old) || [...byTime(data.m_aReplies)].some(isNew);
}

/** Makes of a comment what a change has made of the old one, but for what others have made of it since. */
export function mergeCommentData(data: CCommentData, old: CCommentData, now: CCommentData): CCommentData {
  const merged = (areSameWords(now, old) ? data : now).Copy();
  merged.m_bSolved = (now.m_bSolved === old.m_bSolved ? data : now).m_bSolved;
  const [all, before, after] = [data, old, now].map(({ m_aReplies }) => byTime(m_aReplies)) as [
    Map<string, CCommentData>,
    Map<string, CCommentData>,
    Map<string, CCommentData>,
  ];
  const left = [...all].flatMap(([time, reply]) => {
    const [known, changed] = [before.get(time), after.get(time)];
    if (known && changed) return [mergeCommentData(reply, known, changed)];
    return known && !isGoneOn(reply, known) ? [] : [reply];
  });
  const added = [...after].flatMap(([time, reply]) => {
    const known = before.get(time);
    // Somebody has deleted the answer that was changed: it comes back.
    return all.has(time) || (known && !isGoneOn(reply, known)) ? [] : [reply];
  });
  merged.m_aReplies = [...left, ...added];
  return merged;
}

/** Who has said what, and when: some programs keep no seconds. */
export const sayingOf = ({ m_sUserName, m_sTime, m_sText }: CCommentData): string =>
  [m_sUserName, Math.floor(Number(m_sTime) / 60_000), m_sText].join('\n');

/** A comment with the answers that it has in another document, too, and settled if it is there. Null where it says all that. */
export function withOtherAnswers(data: CCommentData, other: CCommentData): CCommentData | null {
  const known = new Set(data.m_aReplies.map(sayingOf));
  const added = other.m_aReplies.filter((reply) => !known.has(sayingOf(reply)));
  if (!added.length && (data.m_bSolved || !other.m_bSolved)) return null;
  const merged = data.Copy();
  merged.m_bSolved ||= other.m_bSolved;
  merged.m_aReplies.push(...added.map((reply) => reply.Copy()));
  merged.m_aReplies.sort((one, next) => Number(one.m_sTime) - Number(next.m_sTime));
  return merged;
}
