/** The plans and branches to which a loyalty level can be limited. */
import { mapRead, type Read } from '@/common/async/read';
import { useGymContext } from '@/common/session/use-gym-context';
import { useMembershipsQuery } from '@/features/plans/public/use-membership-plans';
import { useBranches } from '@/features/settings/branches/public/branches';
import type { PricedPlan } from './loyalty-tier-form';

export interface Scope<Item = { id: string; name: string }> extends Read<Item[]> {
  /** The name of one that the list doesn't have. */
  goneLabel: string;
}

export interface LevelScopes {
  plans: Scope<PricedPlan>;
  branches: Scope;
}

export function useLevelScopes(): LevelScopes {
  const plans = mapRead(useMembershipsQuery(), ({ memberships }) => memberships);
  const branches = useBranches(useGymContext().gymId);
  return {
    plans: { ...plans, goneLabel: '(plan borrado)' },
    branches: { ...branches, goneLabel: '(sucursal borrada)' },
  };
}

/** Only a list that was read can say that something is gone. */
export function scopeName({ data, error, isLoading, goneLabel }: Scope, id: string | null): string {
  if (id === null) return 'todas';
  if (error) return '(no se pudo leer)';
  return isLoading ? '…' : (data?.find((item) => item.id === id)?.name ?? goneLabel);
}
