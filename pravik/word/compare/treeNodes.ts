/** What both trees of a comparison are made of. */
export interface TreeNode<Node> {
  readonly children: readonly Node[];
  readonly par: Node | null;
  /** Its place among the children of its parent. */
  readonly childidx: number;
  readonly depth: number;
  forEachDescendant(callback: (node: Node) => void, context?: unknown): void;
}

/** Which nodes of both trees belong together. */
export interface Matching<Node> {
  get(node: Node): Node | undefined;
}
