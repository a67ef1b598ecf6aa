import { LCS } from '../../common/text/LCS.ts';
import type { Matching, TreeNode } from './treeNodes.ts';

type SiblingsCallback<Node> = (own: Node[], others: Node[], a?: Node, b?: Node) => void;

/**
 * Finds which nodes of two trees belong together: first those whose content is the same, then what lies between them and is
 * alike. What is content, and what is alike, the class below it says.
 */
export abstract class Diff<Node extends TreeNode<Node>, Found extends Matching<Node> = Matching<Node>> {
  readonly first: Node;
  readonly second: Node;

  constructor(first: Node, second: Node) {
    this.first = first;
    this.second = second;
  }

  protected abstract isContent(node: Node): boolean;
  protected abstract equalContent(first: Node, second: Node): boolean;
  protected abstract equalStructure(first: Node, second: Node, matching: Found): boolean;
  /** The nodes of a subtree that may have a partner although their content differs. */
  protected abstract collectBones(node: Node): readonly Node[];
  protected abstract matchingCheckAncestors(first: Node, second: Node, matching: Found): boolean;
  protected abstract matchingPutAncestors(first: Node, second: Node, matching: Found): void;

  matchContent(matching: Found): void {
    const contentOf = (root: Node): Node[] => {
      const found: Node[] = [];
      root.forEachDescendant((node) => {
        if (this.isContent(node)) found.push(node);
      });
      return found;
    };
    const equals = (a: Node, b: Node): boolean => a.depth === b.depth && this.equalContent(a, b);
    this.matchLists(contentOf(this.first), contentOf(this.second), equals, matching);
  }

  private matchLists(
    first: readonly Node[],
    second: readonly Node[],
    equals: (a: Node, b: Node) => boolean,
    matching: Found,
  ): void {
    new LCS(first, second, equals).forEachCommonSymbol((x, y) => {
      const [a, b] = [first[x]!, second[y]!];
      if (this.matchingCheckAncestors(a, b, matching)) this.matchingPutAncestors(a, b, matching);
    });
  }

  /** Tells the neighbours without partners before each pair and behind the last one, on every level. */
  forEachUnmatchedSequenceOfSiblings(
    matching: Found,
    own: readonly Node[],
    others: readonly Node[],
    callback: SiblingsCallback<Node>,
    context: unknown = undefined,
  ): void {
    let [ownRun, otherRun]: [Node[], Node[]] = [[], []];
    let i = 0;
    let k = 0;
    while (own[i] || others[k]) {
      const [a, b] = [own[i], others[k]];
      if (a && !matching.get(a)) {
        ownRun.push(a);
        i++;
      } else if (b && !matching.get(b)) {
        otherRun.push(b);
        k++;
      } else if (a && b && matching.get(b) === a) {
        callback.call(context, ownRun, otherRun, a, b);
        [ownRun, otherRun] = [[], []];
        this.forEachUnmatchedSequenceOfSiblings(matching, a.children, b.children, callback, context);
        i++;
        k++;
      } else throw new Error('Matching is not consistent');
    }
    if (ownRun.length || otherRun.length) callback.call(context, ownRun, otherRun);
  }

  matchStructure(matching: Found): void {
    const match = (own: Node[], others: Node[]): void => {
      const equals = (a: Node, b: Node): boolean => this.equalStructure(a, b, matching);
      const bonesOf = (nodes: Node[]): Node[] => nodes.flatMap((node) => this.collectBones(node));
      this.matchLists(bonesOf(own), bonesOf(others), equals, matching);
    };
    this.forEachUnmatchedSequenceOfSiblings(matching, this.first.children, this.second.children, match);
  }
}
