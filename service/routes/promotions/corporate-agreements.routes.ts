/** Corporate agreements, their discount tiers and their members. */
import {
  corporateAgreementMembers,
  corporateAgreementTiers,
  corporateAgreements,
} from '@main/powersync/tables/engagement.tables';
import { crudRoutes, setCallerAs } from '../../core/crud-routes';
import { Refusal } from '../../core/errors';
import { requireNoNegative } from '../../core/fields';
import { reportIfUnauthorized } from '../../core/rights';
import type { Call } from '../../core/routes';
import type { Row } from '../../core/rows';

/**
 * A missing or null percentage counts as 0 and passes. Both ends are allowed: 100 is accepted and
 * 100.01 is not.
 */
function requirePercentage(row: Row, column: string): void {
  const percentage = Number(row[column] ?? 0);
  if (percentage < 0 || percentage > 100) throw new Refusal(400, 'El porcentaje tiene que estar entre 0 y 100');
}

/** Who fixed a tier by hand, and when, is the server's to say. */
function withPinAuthor({ session, clock }: Call, changes: Row, current: Row): Row {
  // A change that touches neither field, such as a new name, must not put the caller down as the
  // author.
  if (!('manual_tier_id' in changes || 'manual_tier_reason' in changes)) return changes;
  // The stored values fill in what was not sent, so a new reason alone is judged together with the
  // tier already fixed.
  const { manual_tier_id, manual_tier_reason } = { ...current, ...changes };
  // Without a tier, its reason, author and time go too. A reason sent along is overwritten with
  // null.
  if (!manual_tier_id)
    return { ...changes, manual_tier_reason: null, manual_tier_set_by_id: null, manual_tier_set_at: null };
  if (!String(manual_tier_reason ?? '').trim())
    throw new Refusal(400, 'Un tramo fijado a mano necesita un motivo escrito');
  return { ...changes, manual_tier_set_by_id: session.userId, manual_tier_set_at: clock.iso() };
}

/**
 * Serves creation and change alike. On creation there is no current row, so the pin rules see the
 * sent values alone.
 */
function checkedAgreement(call: Call, changes: Row, current: Row = {}): Row {
  requireNoNegative(changes, 'verification_valid_days', 'counting_grace_days');
  requirePercentage(changes, 'inscription_percentage');
  return withPinAuthor(call, changes, current);
}

function checkedTier(_: Call, changes: Row): Row {
  // On a partial change, an absent minimum counts as 1 and passes, leaving the stored value
  // untouched.
  if (Number(changes.min_members ?? 1) < 1) throw new Refusal(400, ['minMembers must not be less than 1']);
  requirePercentage(changes, 'percentage');
  requireNoNegative(changes, 'max_discount_amount');
  return changes;
}

const withVerifier = setCallerAs('verified_by_id');

/** Sales may already have been charged at the agreement's price, and it may go up under the computer's next user. */
function acceptedAccreditation(call: Call, row: Row): Row {
  const id = String(row.id);
  // Any staff member may create the row, so missing rights are reported instead of refusing it. A
  // repeated upload finds the row already stored and is not reported twice.
  if (!call.store.find(corporateAgreementMembers, id))
    reportIfUnauthorized(call, 'members:update', corporateAgreementMembers, id);
  return withVerifier(call, row);
}

export default [
  ...crudRoutes({
    path: '/corporate-agreements',
    table: corporateAgreements,
    rights: { create: 'promotions:create', update: 'promotions:update', delete: 'promotions:delete' },
    beforeCreate: checkedAgreement,
    beforeUpdate: checkedAgreement,
  }),
  ...crudRoutes({
    path: '/corporate-agreement-tiers',
    table: corporateAgreementTiers,
    rights: { create: 'promotions:create', update: 'promotions:update', delete: 'promotions:delete' },
    beforeCreate: checkedTier,
    beforeUpdate: checkedTier,
  }),
  ...crudRoutes({
    path: '/corporate-agreement-members',
    table: corporateAgreementMembers,
    rights: { create: 'any-staff', update: 'members:update', delete: 'members:update' },
    beforeCreate: acceptedAccreditation,
    // The verifier is renewed only along with the verification date, so revoking a member's
    // accreditation keeps the name of whoever verified it.
    beforeUpdate: (call, changes) => ('verified_at' in changes ? withVerifier(call, changes) : changes),
  }),
];
