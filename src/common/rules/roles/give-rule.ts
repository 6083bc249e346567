/** Nobody gives more than they hold. A role may keep what it had when it was last saved. */
import { accessIndex } from '../../access/access-tree';
import {
  FIGURE_MODE_RANK,
  figureModeIn,
  type AccessGrants,
  type EffectiveAccess,
  type FigureMode,
} from '../../access/effective-access';
import { MONEY_PAIRS, NOTED_LEGACY_PAIRS } from '../../access/legacy-permissions';
import { evaluateAccess } from '../../access/session-access';

export const SOLO_PUEDES_DAR_TEXT = 'Sólo puedes dar lo que tú tienes';

/** "open" for a screen, "allowed" for an action, a mode for a figure. */
export type Wanted = 'open' | 'allowed' | FigureMode;

export interface GiverView {
  /** "all": a super administrator. */
  owner: EffectiveAccess | 'all';
  baseline: EffectiveAccess;
}

export const giverView = (owner: AccessGrants | 'all', baseline: AccessGrants): GiverView => ({
  owner: owner === 'all' ? owner : evaluateAccess(owner).effective,
  baseline: evaluateAccess(baseline).effective,
});

function holds(access: EffectiveAccess, key: string, wanted: Wanted): boolean {
  if (wanted === 'open' || wanted === 'allowed') return access[wanted].has(key);
  return FIGURE_MODE_RANK[figureModeIn(access, key)] >= FIGURE_MODE_RANK[wanted];
}

export const canGive = ({ owner, baseline }: GiverView, key: string, wanted: Wanted): boolean =>
  owner === 'all' || holds(owner, key, wanted) || holds(baseline, key, wanted);

/** Pairs that nothing checks, so that a role may carry them although its giver lacks them. */
const UNCHECKED_PAIRS: ReadonlySet<string> = new Set(
  [...NOTED_LEGACY_PAIRS].filter((pair) => !pair.startsWith('system:') && !MONEY_PAIRS.has(pair)),
);

export interface RoleHoldings {
  grants: AccessGrants;
  pairs: readonly string[];
}

export interface Actor {
  grants: AccessGrants | 'all';
  pairs: readonly string[];
}

export interface Excess {
  /** In the order of the tree. */
  nodes: { key: string; wants: Wanted }[];
  pairs: string[];
}

const NOTHING: RoleHoldings = { grants: {}, pairs: [] };

/** What `target` gives beyond both the actor and what the role had `before`. */
export function excessOver(actor: Actor, target: RoleHoldings, before = NOTHING): Excess {
  if (actor.grants === 'all') return { nodes: [], pairs: [] };
  const view = giverView(actor.grants, before.grants);
  const given = evaluateAccess(target.grants).effective;
  const held = new Set([...actor.pairs, ...before.pairs, ...UNCHECKED_PAIRS]);
  return {
    nodes: accessIndex.order.flatMap((key) => {
      const wants = given.open.has(key) ? 'open' : given.allowed.has(key) ? 'allowed' : figureModeIn(given, key);
      return canGive(view, key, wants) ? [] : { key, wants };
    }),
    pairs: target.pairs.filter((pair) => !held.has(pair)).toSorted(),
  };
}

export function actorCoversRole(actor: Actor, target: RoleHoldings): boolean {
  const { nodes, pairs } = excessOver(actor, target);
  return nodes.length === 0 && pairs.length === 0;
}
