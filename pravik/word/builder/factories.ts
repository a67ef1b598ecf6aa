/*
 * Collects the functions by which scripts create drawings, adding groups, charts and word art to
 * the shared factories. Each new object gets a holder from placeable and is returned in a wrapper,
 * so that a script can put it into a text later. Sizes arrive in millimetres, already converted by
 * the size reader.
 */
import { drawing_Anchor, WRAPPING_TYPE_NONE } from '../../common/base/codes/binary/documentDrawings.ts';
import { anything, list, text, whole } from '../../common/builder/arguments.ts';
import { builder_CreateChart } from '../../common/builder/charts.ts';
import { commonFactories } from '../../common/builder/factories.ts';
import { methodFor } from '../../common/builder/wrapper.ts';
import type { Api } from './api.ts';
import { ApiChart, ApiGroup } from './drawingClasses.ts';
import { size } from './drawingMethods.ts';
import { placeable } from './drawings.ts';
import { ApiDrawing, holderOf, private_GetLogicDocument } from './frame.ts';
import { createWordArt, drawingFactories, wordArtArguments } from './newDrawings.ts';

// New drawings. They stand in no text until a script puts them there.

const api = methodFor<Api>();

/**
 * Later entries win, so a factory written out below replaces one of the same name from the two
 * spreads.
 */
export const factories = {
  ...commonFactories,
  ...drawingFactories<Api>(placeable, true),
  CreateGroup: api([list([])], (_api, given) => {
    if (!given.length) throw new Error('The drawings parameter must be a non empty array');
    // Values that are not drawing wrappers drop out here, which leaves the list shorter than the
    // given one.
    const drawings = given.flatMap((one) => (one instanceof ApiDrawing ? one.Drawing : []));
    const document = private_GetLogicDocument();
    if (drawings.length < given.length || drawings.some((one) => holderOf(one)?.IsUseInDocument()))
      throw new Error('All drawings must be in document');
    // Brings each drawing up to date before the group is formed from them.
    for (const drawing of drawings) drawing.recalculate();
    const group = document.getGraphicController(document.CurPage)?.getGroup(drawings);
    if (!group) return null;
    // The group's own extent gives the size of its holder, which is then anchored, without
    // wrapping and on top.
    const { extX, extY } = group.spPr!.xfrm!;
    const holder = holderOf(placeable(group, extX ?? 0, extY ?? 0))!;
    holder.Set_DrawingType(drawing_Anchor);
    holder.Set_WrappingType(WRAPPING_TYPE_NONE);
    holder.bringToTop();
    return new ApiGroup(group);
  }),
  CreateChart: api(
    [text(), list(), anything(), anything(), size, size, whole(undefined, undefined, 0), anything()],
    (_api, type, values, names, categories, width, height, style, formats) => {
      // The builder takes categories, names and values in the reverse of the script's order, so
      // the arguments must not be passed straight through.
      const chart = builder_CreateChart(width, height, type, categories, names, values, style, formats);
      // When no chart comes back, that empty result is returned without a wrapper or a holder.
      return chart && new ApiChart(placeable(chart, width, height));
    },
  ),
  /** Letters as a picture. */
  CreateWordArt: api(wordArtArguments, (_api, look, text, warp, ground, line, rotation, width, height) => {
    const art = createWordArt({ look, text, warp, ground, line, rotation }, { x: 0, y: 0, width, height }, true);
    return new ApiDrawing(placeable(art, width, height));
  }),
};
