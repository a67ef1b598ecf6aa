/*
 * Walks through what a group holds, for searches and for conversion. The searches go over the flat
 * list of leaves, so members of nested groups are reached without recursion here; they end at the
 * first leaf that yields something. The conversions work on the direct members instead: an empty
 * group of the same kind is made first, and each converted member is then adopted into it in the
 * old order.
 */
import type { LogicDocument } from '../../../word/document/documentServices.ts';
import { methodsOf } from '../../base/methods.ts';
import type { CGraphicObjectBase } from './CGraphicObjectBase.ts';
import type { CGroupShape } from './CGroupShape.ts';
import { plainCopy } from './objectTransfer.ts';

/** The search for tracked changes. */
interface RevisionSearch {
  GetDirection(): number;
  IsFound(): boolean;
}

/** What only some members answer. */
interface Member extends CGraphicObjectBase {
  GetRevisionsChangeElement?(search: RevisionSearch): void;
  GetSearchElementId?(isNext: boolean, isCurrent: boolean): string | null;
  FindNextFillingForm?(isNext: boolean, isCurrent: boolean, isStart: boolean): object | null;
}

/** Walks over the members, and their way into another editor. */
export const groupMembers = methodsOf<CGroupShape>()({
  /** Asks the leaves one after another, from the one whose text is edited on. */
  firstAnswer<Answer>(
    isNext: boolean,
    isCurrent: boolean,
    ask: (member: Member, isCurrent: boolean) => Answer | null | undefined,
  ): Answer | null {
    const leaves = this.getArrGraphicObjects() as Member[];
    const { textSelection } = this.selection;
    // Stays -1 when no text is edited, or when the edited one is not among the leaves; then no
    // leaf is told that it is the current one.
    const current = isCurrent && textSelection ? leaves.indexOf(textSelection) : -1;
    const step = isNext ? 1 : -1;
    // Running off either end gives undefined and stops the loop. With four leaves and the edited
    // one at 2, going back asks 2, 1 and 0, and only 2 gets true.
    for (let at = current >= 0 ? current : isNext ? 0 : leaves.length - 1; leaves[at]; at += step) {
      const answer = ask(leaves[at]!, at === current);
      // Only null and undefined mean "nothing here"; an empty string or false would count as an
      // answer.
      if (answer !== null && answer !== undefined) return answer;
    }
    return null;
  },

  GetSearchElementId(isNext: boolean, isCurrent: boolean): string | null {
    return this.firstAnswer(isNext, isCurrent, (member, isOwn) => member.GetSearchElementId?.(isNext, isOwn));
  },

  FindNextFillingForm(isNext: boolean, isCurrent: boolean): object | null {
    return this.firstAnswer(isNext, isCurrent, (member, isOwn) => member.FindNextFillingForm?.(isNext, isOwn, isOwn));
  },

  // The find is left in the search object, which is asked before each leaf. Without a selection
  // the walk starts at the first leaf, or at the last when going back; otherwise at the outermost
  // selected leaf on that side.
  GetRevisionsChangeElement(search: RevisionSearch): void {
    const leaves = this.getArrGraphicObjects() as Member[];
    const isForward = search.GetDirection() > 0;
    const isStart = (leaf: Member): boolean => !this.selectedObjects.length || leaf.selected;
    let at = isForward ? leaves.findIndex(isStart) : leaves.findLastIndex(isStart);
    for (; leaves[at] && !search.IsFound(); at += isForward ? 1 : -1) leaves[at]!.GetRevisionsChangeElement?.(search);
  },

  /** An empty group with the same properties. */
  createAlike(): CGroupShape {
    // Taken from the instance, so a derived class yields its own kind; its constructor must work
    // without arguments.
    const group = new (this.constructor as new () => CGroupShape)();
    group.setBDeleted(false);
    if (this.nvGrpSpPr) group.setNvGrpSpPr(this.nvGrpSpPr.createDuplicate());
    if (this.spPr) group.setSpPr(this.spPr.createDuplicate());
    group.setLocks(this.locks);
    return group;
  },

  // Appending keeps the order of the members. Both links are needed: the list of the group and the
  // member's way back to it.
  adoptMember(member: CGraphicObjectBase): void {
    this.addToSpTree(this.spTree.length, member);
    member.setGroup(this);
  },

  convertToWord(document: LogicDocument | null): CGroupShape {
    const group = this.createAlike();
    for (const member of this.spTree) group.adoptMember(member.convertToWord(document));
    group.removePlaceholder();
    return group;
  },

  convertToPPTX(worksheet: CGraphicObjectBase['worksheet'] = null): CGroupShape {
    const group = this.createAlike();
    group.worksheet = worksheet;
    for (const member of this.spTree) group.adoptMember(member.convertToPPTX(worksheet));
    return group;
  },

  getCopyWithSourceFormatting(): CGroupShape {
    const options = plainCopy();
    options.bSaveSourceFormatting = true;
    return this.copy(options);
  },
});
