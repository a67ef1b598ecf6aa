/** Where the anchor of a drawing stands in its paragraph, and the page and the column around it. */
export class CParagraphLayout {
  constructor(
    /** The place that the line has reached before the anchor. */
    readonly X: number,
    /** The baseline of the line. */
    readonly Y: number,
    readonly PageNum: number,
    /** The width of the last visible item before the anchor. */
    readonly LastItemW: number,
    readonly ColumnStartX: number,
    readonly ColumnEndX: number,
    readonly Left_Margin: number,
    readonly Right_Margin: number,
    readonly Page_W: number,
    readonly Top_Margin: number,
    readonly Bottom_Margin: number,
    readonly Page_H: number,
    /** Where text begins: across and down. */
    readonly Margin_H: number,
    readonly Margin_V: number,
    readonly LineTop: number,
    readonly ParagraphTop: number,
    /** The page lies on the left of an open book: inside is right there. */
    readonly isLeftHand = PageNum % 2 === 1,
  ) {}
}
