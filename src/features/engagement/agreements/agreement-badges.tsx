/** The states of an agreement and of an accreditation, worded the same on every screen. */
import type { TierModel } from '@/common/rules/agreements/agreement-tiers';
import type { ExpiryState } from '@/common/rules/agreements/verification-expiry';
import { countOf } from '@/common/text/counts';
import { Badge } from '@/common/ui/display/badge';
import { Status } from '@/common/ui/display/status';
import type { CorporateAccreditation } from '@main/powersync/tables/row-types';

/**
 * Days are negative once expired, so the sign is dropped for the text: -1 reads "Venció hace 1
 * día". When expiring soon, 3 reads "Vence en 3 días" and 0 reads "Vence hoy".
 */
export function VerificationExpiryBadge({ state, days }: { state: ExpiryState; days: number | null }) {
  const span = countOf(Math.abs(days ?? 0), 'día', 'días');
  if (state === 'NONE') return <Status tone="off">Sin caducidad</Status>;
  if (state === 'EXPIRED') return <Status tone="danger">Venció hace {span}</Status>;
  if (state === 'EXPIRING_SOON') return <Status tone="warning">{days ? `Vence en ${span}` : 'Vence hoy'}</Status>;
  return <Status>Vigente</Status>;
}

/**
 * A status without a wording of its own is shown as it is stored, in the tone "off", so it stays
 * visible instead of passing for accredited.
 */
export function AccreditationStatusBadge({ status }: Pick<CorporateAccreditation, 'status'>) {
  if (status === 'SUSPENDED') return <Status tone="warning">Suspendido</Status>;
  if (status === 'REVOKED') return <Status tone="danger">Revocado</Status>;
  return status === 'ACTIVE' ? <Status>Acreditado</Status> : <Status tone="off">{status}</Status>;
}

/**
 * The lack of tiers is tested first and wins over the model. Otherwise the count appears only when
 * the model isn't flat, as in "Escalonado · 3 tramos".
 */
export function TierModelBadge({ model, tierCount }: { model: TierModel; tierCount: number }) {
  if (tierCount === 0) return <Badge>Sin tramos</Badge>;
  return <Badge>{model === 'FLAT' ? 'Plano' : `Escalonado · ${countOf(tierCount, 'tramo', 'tramos')}`}</Badge>;
}

export const AgreementActiveBadge = ({ isActive }: { isActive: boolean }) =>
  isActive ? <Status>Activo</Status> : <Status tone="off">Inactivo</Status>;
