/*
 * Turns the name of a menu item into the function that carries it out on the engine. placeCommand
 * looks the name up in a table, or reads a list level out of it, and hands back a function without
 * running it; the caller passes the API. Entries either call the engine at once or load a dialog's
 * module first and then show it.
 */
import { loadDialog } from '../../../../common/main/lib/component/loadPart.ts';
import { removeCurrentControl } from '../../../../common/main/lib/view/controls/controlMenu.ts';
import { openControlSettings } from '../../../../common/main/lib/view/controls/openControlSettings.ts';
import type { TextEditorApi } from '../engine.ts';

type Command = (api: TextEditorApi) => unknown;

/**
 * The module is fetched on first use. Where loadDialog gives nothing, no dialog opens and nothing
 * is thrown; the other openers here do the same.
 */
export async function openField(api: TextEditorApi): Promise<void> {
  const part = await loadDialog(() => import('../view/references/FieldDialog.ts'));
  if (part) new part.FieldDialog(api).show();
}

export async function openFormula(api: TextEditorApi): Promise<void> {
  const part = await loadDialog(() => import('../view/references/FormulaDialog.ts'));
  if (part) part.showFormulaDialog(api);
}

async function openStart(api: TextEditorApi): Promise<void> {
  const part = await loadDialog(() => import('../view/lists/StartAtDialog.ts'));
  if (part) new part.StartAtDialog(api).show();
}

/** The settings of the frame with the cursor; a drop cap has its own. */
export async function openFrame(api: TextEditorApi): Promise<void> {
  // A missing frame, or one without a drop cap, falls through to the dialog for frames.
  if (api.kwe_GetFrameProps()?.DropCap) {
    const part = await loadDialog(() => import('../view/text/DropCapDialog.ts'));
    if (part) new part.DropCapDialog(api).show();
    return;
  }
  const part = await loadDialog(() => import('../view/text/FrameDialog.ts'));
  if (part) new part.FrameDialog(api).show();
}

/**
 * The keys have to match the values that the menu items carry.
 */
const commands: Readonly<Record<string, Command>> = {
  'list:restart': (api) => api.kwe_StartNumbering(1),
  'list:start': openStart,
  'list:continue': (api) => api.kwe_ContinueNumbering(),
  'field:update': (api) => api.kwe_UpdateFields(),
  'field:edit': openField,
  'field:codes': (api) => api.kwe_ToggleFieldCodes(),
  'field:text': (api) => api.kwe_RemoveField(),
  'control:settings': openControlSettings,
  'control:remove': removeCurrentControl,
  'note:endnote': (api) => api.kwe_ConvertNotes(false),
  'note:footnote': (api) => api.kwe_ConvertNotes(true),
  formula: openFormula,
  frame: openFrame,
};
const levelPrefix = 'list:level:';

/** What an item for the list or the field at the cursor does; undefined for other items. */
export function placeCommand(name: string): Command | undefined {
  if (!name.startsWith(levelPrefix)) return commands[name];
  // The level is the rest of the name: "list:level:2" without its first 11 characters leaves "2",
  // and the engine gets the number 2.
  return (api) => api.kwe_SetListLevel(Number(name.slice(levelPrefix.length)));
}
