import { historyitem_Hyperlink_Value } from '../../common/base/codes/historyItems.ts';
import { para_InstrText } from '../../common/base/codes/paraItems.ts';
import { reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { addressInWord, c_oKweUrlType, getUrlType, prepareUrl } from '../../common/base/urlTypes.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CChangesRunAddItem } from '../run/runChanges.ts';
import type { CComplexField } from './CComplexField.ts';
import type { ParaHyperlink } from './ParaHyperlink.ts';

/** Some programs write links as fields. */
type Link = ParaHyperlink | CComplexField;

/** A link that says where it leads. */
interface TrueLink {
  readonly text: string;
  /** Where it led when somebody began to write it anew. */
  readonly target: string;
  /** Whether it leaves the protocol out. */
  readonly isShort: boolean;
}

function textOf(link: Link): string {
  let text = '';
  const add = (run: ParaRun, from = 0, to = run.Content.length): false => {
    if (run.GetReviewType() !== reviewtype_Remove) text += run.textOfPart(from, to);
    return false;
  };
  if ('CheckRunContent' in link) link.CheckRunContent((run) => add(run));
  else for (const { parts } of link.valueParts()) for (const { run, from, to } of parts) add(run, from, to);
  return text.trim();
}

/** An address without what may end it or the sentence around it. */
const bare = (address: string): string => addressInWord(address).replace(/\/$/, '');

const siteName = /^(?:[\p{L}\d-]+\.)+\p{L}{2,}(?![\p{L}\d-])/u;

/**
 * The address that a text such as "example.org/anna" says in short. One without a path is only taken for such in the place of
 * another one without: it may be a name.
 */
function shortAddressIn(text: string, like: string): string | null {
  const [start, protocol] = /^(https?:\/\/)(?:www\.)?/i.exec(like) ?? [];
  const [site] = /\s/.test(text) ? [] : (siteName.exec(text) ?? []);
  const hasPath = /[^/:]\/[^/]/;
  if (!start || !site || (hasPath.test(like) && !text.includes('/'))) return null;
  return (like.startsWith(start + site) ? start : protocol) + text;
}

/** The address that a text is; one without a protocol has that of another address. Null for any other text. */
function addressIn(text: string, like: string): string | null {
  const type = /\s/.test(text) ? c_oKweUrlType.Invalid : getUrlType(text);
  if (type === c_oKweUrlType.Invalid) return null;
  const [protocol] = /^https?:\/\//i.exec(like) ?? [];
  return protocol && /^www\./i.test(text) ? protocol + text : prepareUrl(text, type);
}

/** Who takes more letters off the end of an address corrects no slip. */
const mostSlips = 3;

/**
 * Where a link leads whose text is another one now. Who cuts off what stands behind a "/", or much of it, or writes "…" for a
 * part, wants to see less of the address.
 */
function targetOf(text: string, { target: before, isShort }: TrueLink): string {
  // A space may only part it between two lines.
  const joined = addressIn(text.replace(/\s/g, ''), before);
  if (joined !== null && bare(joined) === bare(before)) return before;
  // Who replaces an address may go on with the sentence.
  const [first = ''] = text.split(/\s/);
  const written = addressIn(first, before) ?? (isShort ? shortAddressIn(first, before) : null);
  if (written === null) return before;
  const [head = '', tail] = written.split(/…|\.{3}/);
  if (tail !== undefined && before.startsWith(head) && before.endsWith(tail)) return before;
  // A sentence may end behind it.
  const address = addressInWord(written);
  const start = bare(address);
  const rest = before.startsWith(start) ? before.slice(start.length) : '';
  const isCut = /^[/?#]./.test(rest) || rest.length > mostSlips;
  return isCut ? before : address;
}

const codeOf = (link: Link): string | null => ('InstructionLine' in link ? link.InstructionLine : null);

/** The links that get other addresses in changes. */
function correctedBy(changes: readonly CChangesBase[]): Set<Link> {
  const links = new Set<Link>();
  for (const change of changes) {
    if (change.Type === historyitem_Hyperlink_Value) links.add(change.Class as ParaHyperlink);
    if (!(change instanceof CChangesRunAddItem) || !change.Items.some(({ Type }) => Type === para_InstrText)) continue;
    const run = change.Class as ParaRun;
    for (const field of run.Paragraph?.GetAllFields() ?? []) if (field.BeginChar?.GetRun() === run) links.add(field);
  }
  return links;
}

/** Has a link lead to what it says by now. Answers its text. */
function lead(link: Link, known: TrueLink): string {
  const text = textOf(link);
  if (text !== known.text) link.setAddress(targetOf(text, known));
  return text;
}

/**
 * Links that lead to what they say go on to do so when somebody corrects their text. While that is no address, as amid the
 * correction, or because words take its place, they lead to where they led before.
 */
export class CorrectedLinks {
  private known = new Map<Link, TrueLink>();

  /** The same for a link that several people correct: the answer leads it to what has come of that. */
  hold(changes: readonly CChangesBase[]): () => void {
    const before = Array.from(correctedBy(changes), (link) => {
      return { link, known: this.read(link), code: codeOf(link) };
    });
    return () => {
      for (const { link, known, code } of before) {
        if (!known) continue;
        // Each has written the whole code anew: it would stand there twice.
        if (code !== codeOf(link)) (link as CComplexField).renameInCode(code!);
        lead(link, known);
      }
    };
  }

  /** Runs a command that may change the text of links at the cursor. What is only suggested leaves them. */
  follow(paragraph: Paragraph | null, change: () => void): void {
    const isFollowing = paragraph?.LogicDocument?.IsTrackRevisions() === false;
    const links: Link[] = isFollowing ? [...paragraph.linksAtCursor(), ...paragraph.GetAllFields()] : [];
    const before = Array.from(links, (link) => [link, this.read(link)] as const);
    change();
    this.known = new Map();
    for (const [link, known] of before) {
      if (!known) continue;
      this.known.set(link, { ...known, text: lead(link, known) });
    }
  }

  private read(link: Link): TrueLink | null {
    const target = link.getAddress();
    if (!target) return null;
    const text = textOf(link);
    const known = this.known.get(link);
    if (known?.text === text) return known;
    const whole = addressIn(text, target);
    const address = whole ?? shortAddressIn(text, target);
    return address !== null && bare(address) === bare(target) ? { text, target, isShort: whole === null } : null;
  }
}
