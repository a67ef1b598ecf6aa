import type { Events } from '../core/Events.ts';

/** A button or a menu item of which one in its group is on at a time. */
export interface ToggleMember extends Events {
  toggleGroup?: string | null;
  pressed?: boolean;
  checked?: boolean;
  isActive?(): boolean;
  toggle(state?: boolean, suppressEvent?: boolean): void;
}

const groups = new Map<string, ToggleMember[]>();

function releaseOthers(member: ToggleMember, state: boolean, isSilent = false): void {
  if (!state) return;
  for (const other of groups.get(member.toggleGroup!) ?? []) {
    if (other !== member && (!other.isActive || other.isActive())) other.toggle(false, isSilent);
  }
}

export const ToggleManager = {
  register(component: ToggleMember): void {
    if (!component.toggleGroup) return;
    const members = groups.get(component.toggleGroup) ?? [];
    if (members.includes(component)) return;
    groups.set(component.toggleGroup, [...members, component]);
    component.on('toggle', releaseOthers);
  },

  unregister(component: ToggleMember): void {
    if (!component.toggleGroup) return;
    const members = groups.get(component.toggleGroup) ?? [];
    groups.set(
      component.toggleGroup,
      members.filter((member) => member !== component),
    );
    component.off('toggle', releaseOthers);
  },

  /** A member has been switched without an event: the group hears of it here, and tells nobody either. */
  toggledSilently(component: ToggleMember, state: boolean): void {
    if (component.toggleGroup) releaseOthers(component, state, true);
  },

  getToggled(groupName: string): ToggleMember | null {
    return groups.get(groupName)?.find(({ pressed, checked }) => pressed === true || checked === true) ?? null;
  },
};
