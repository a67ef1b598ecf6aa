import { EffectSequences } from './EffectSequences.ts';

/** How drawings that come in parts are divided. */
const builds = /<p:bldLst>([\s\S]*?)<\/p:bldLst>/;

/** The tree of a slide's effects, followed by what another tree does. */
export function joinEffects(own: string, added: string): string {
  const arriving = new EffectSequences(added);
  let tree = own;
  for (const { trigger, effects } of arriving.sequences)
    for (const effect of effects) {
      const all = new EffectSequences(tree);
      tree = all.append(all.sequenceOf(trigger), { ...effect, text: all.renumber(effect.text) });
    }
  if (arriving.others) tree = new EffectSequences(tree).appendOthers(arriving.others);
  const parts = builds.exec(added)?.[1];
  if (!parts) return tree;
  return builds.test(tree)
    ? tree.replace('</p:bldLst>', () => `${parts}</p:bldLst>`)
    : tree.replace('</p:tnLst>', () => `</p:tnLst><p:bldLst>${parts}</p:bldLst>`);
}
