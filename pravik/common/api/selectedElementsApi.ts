import { c_oKweTypeSelectElement as kinds } from '../base/codes/editorNotices.ts';
import { methodsOf } from '../base/methods.ts';
import type { DrawingKind } from '../interaction/commands/drawingTraits.ts';
import type { EditorApiBase } from './EditorApiBase.ts';

/** Something that the selection, or the cursor, is in, with what the interface may ask of it. */
export class SelectedElement {
  private value: object | null = null;

  constructor(
    private readonly type: number,
    private readonly read: () => object,
    /** As long as these are the same and nobody changes the document, the value is, too. */
    private readonly marks: readonly unknown[] = [],
  ) {}

  /** A `c_oKweTypeSelectElement`. */
  get_ObjectType(): number {
    return this.type;
  }
  /** It is read when somebody asks for it. */
  get_ObjectValue(): object {
    this.value ??= this.read();
    return this.value;
  }
  /** Whether the value is the same as that of another one, for as long as nobody changes the document. */
  isLike({ type, marks }: SelectedElement): boolean {
    return type === this.type && marks.length > 0 && hasSameItems(marks, this.marks);
  }
}

const hasSameItems = (some: readonly unknown[], others: readonly unknown[]): boolean =>
  some.length === others.length && some.every((one, place) => one === others[place]);

const numbers: Readonly<Record<DrawingKind, number>> = {
  image: kinds.Image,
  shape: kinds.Shape,
  chart: kinds.Chart,
  table: kinds.Table,
};

/**
 * What panels and menus are shown for: one element for each kind of thing in the selection. "kwe_onSelectedElements" says,
 * at most once for a frame, that the selection or what is in it has changed.
 */
export const selectedElementsApi = methodsOf<EditorApiBase>()({
  getSelectedElements(isWithSpelling = false): SelectedElement[] {
    const controller = this.getGraphicController();
    // The layout may give them other frames later on.
    const marks = controller
      ?.getSelectedArray()
      .flatMap((one) => [one, one.x, one.y, one.extX, one.extY, one.rot, one.cropObject, one.parts?.selected]);
    const drawings = (controller?.getSelectedKinds() ?? [])
      .filter((kind) => kind !== 'table')
      .map((kind) => new SelectedElement(numbers[kind], () => controller!.getDrawingProps(kind), marks));
    return [...this.getTextElements(isWithSpelling), ...drawings];
  },
});
