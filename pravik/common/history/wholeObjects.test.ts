/*
 * Duplicates a default theme and a preset geometry inside one history point, turns each recorded
 * change into a string and applies the strings to a newly opened document. The objects found there
 * by id must equal the duplicates.
 */
import { afterEach, expect, test } from 'vitest';
import '../index.ts';
import { g_oTableId, setHistory } from '../base/globals.ts';
import { GenerateDefaultTheme } from '../format/theme/defaultTheme.ts';
import { CreateGeometry } from '../shapes/geometry/presets.ts';
import { CCollaborativeChanges } from './coediting/CCollaborativeChanges.ts';
import { openDocument } from './testing/boxes.ts';

afterEach(() => setHistory(null));

test('what is made of many objects while editing reaches co-authors whole', () => {
  const { history } = openDocument();
  const presets = [GenerateDefaultTheme(null), CreateGeometry('cloudCallout')!];
  history.Create_NewPoint(0);
  // The presets exist before the point does, so its items come from the duplicating.
  const made = presets.map((preset) => preset.createDuplicate());
  const converter = new CCollaborativeChanges();
  const sent = history.Points[0]!.Items.map(({ Binary }) => converter.ToBase64(Binary.Pos, Binary.Len));
  openDocument();
  for (const change of sent) expect(converter.Apply_Data(change)).not.toBeNull();
  for (const object of made) expect(g_oTableId.Get_ById(object.Get_Id())).toEqual(object);
});
