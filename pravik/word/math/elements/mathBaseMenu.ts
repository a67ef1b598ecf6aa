/*
 * Connects an element with the menu of equations, both for showing properties and for changing
 * them. Requests go through the argument that holds the cursor, so that the innermost element
 * answers. Changes travel as a change object through apply, and afterPropertyChange brings the
 * element in line with the new properties.
 */
import { methodsOf } from '../../../common/base/methods.ts';
import type { CMathContent } from '../content/CMathContent.ts';
import type { CMathMenuBase } from '../menu/CMathMenuBase.ts';
import type { CMathBase } from './CMathBase.ts';
import { CChangesMathBasePr } from './elementChanges.ts';

/** What the menu of equations shows of an element, and changes in it. */
export const mathBaseMenu = methodsOf<CMathBase>()({
  currentArgument(): CMathContent | undefined {
    const { Use, StartPos, EndPos } = this.Selection;
    // A selection over several arguments has no current one, so Set_MenuProps does nothing then
    // and the argument size cannot be changed.
    if (Use && StartPos !== EndPos) return undefined;
    return this.Content[Use ? StartPos : this.State.ContentPos];
  },

  /** The menu object of the innermost element that holds the cursor. */
  Get_MenuProps(): CMathMenuBase {
    const argument = this.currentArgument();
    const inner = argument?.getElementAtCursor();
    const properties = inner ? inner.Get_MenuProps() : this.Get_InterfaceProps();
    // Only the innermost level adds what concerns forced breaks, as the outer ones merely pass its
    // object on.
    if (!inner) argument?.Can_ModifyForcedBreak(properties);
    return properties;
  },

  Set_MenuProps(properties: CMathMenuBase): void {
    this.currentArgument()?.Set_MenuProps(properties);
  },

  Can_ApplyMenuPropsToObject(): boolean {
    return true;
  },

  Can_IncreaseArgumentSize(): boolean {
    const argument = this.currentArgument();
    return this.Can_ModifyArgSize() && (argument?.Compiled_ArgSz.Can_Increase() ?? false);
  },

  Can_DecreaseArgumentSize(): boolean {
    const argument = this.currentArgument();
    return this.Can_ModifyArgSize() && (argument?.Compiled_ArgSz.Can_Decrease() ?? false);
  },

  /** Changes some of the element's properties. */
  changeProperties(changed: Readonly<Record<string, unknown>>): void {
    const old = this.Pr.toObject();
    // Values that are already set make no change, so choosing the present position of a limit
    // again leaves the history alone.
    if (Object.entries(changed).every(([name, value]) => old[name] === value)) return;
    const next = this.Pr.Copy();
    Object.assign(next, changed);
    // Both states are copies, so later edits to Pr cannot alter what the history holds.
    const change = new CChangesMathBasePr(this, this.Pr.Copy(), next);
    this.apply(change);
  },

  /** The properties are others now. */
  afterPropertyChange(): void {
    this.RecalcInfo.bProps = true;
    // What was built from the old properties, such as the frame of a limit, is replaced before the
    // paragraph hears of the change.
    this.fillContent();
    this.Paragraph?.OnContentChange();
  },
});
