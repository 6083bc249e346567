/** The values of a notice's placeholders: known from the recipient, taken from a loan, or typed. */
import { useState } from 'react';
import { useGymIdentity } from '@/common/gym-identity';
import { memberNameValues, type PlaceholderValues } from '@/common/rules/notices/placeholders';
import { useMemberActiveLoans } from './use-recipient-reads';

export const MANUAL_PLACEHOLDERS = ['fecha', 'horaInicio', 'horaFin'] as const;

type ManualPlaceholder = (typeof MANUAL_PLACEHOLDERS)[number];

export type PlaceholderInputs = ReturnType<typeof usePlaceholderValues>;

/**
 * Hands out the merged values together with the inputs behind them, so the fields and the filled
 * text rest on the same state.
 */
export function usePlaceholderValues(userId: string, displayName: string, articulo: string | null | undefined) {
  const { gymName } = useGymIdentity();
  // A blank item counts as none given, and the loans are then read instead.
  const givenItem = articulo?.trim() || null;
  const activeLoans = useMemberActiveLoans(userId, { enabled: !givenItem });
  const [typed, setTyped] = useState<Partial<Record<ManualPlaceholder, string>>>({});
  // Only the id is kept. The loan is looked up again in each render, so one that leaves the list
  // is no longer selected.
  const [loanId, setLoanId] = useState<string>();

  // A loan whose item has no name yet can't fill the placeholder, so it isn't offered.
  const namedLoans = activeLoans.loans.filter(({ itemName }) => itemName);
  // One named loan is taken without asking. With two, nothing is selected until `chooseLoan`
  // stores the id of one of them.
  const loan = namedLoans.length === 1 ? namedLoans[0] : namedLoans.find(({ id }) => id === loanId);
  const values: PlaceholderValues = {
    ...memberNameValues(displayName),
    gimnasio: gymName || 'el gimnasio',
    articulo: givenItem ?? loan?.itemName,
    ...typed,
  };
  return {
    values,
    typed,
    type: (name: ManualPlaceholder, text: string) => setTyped({ ...typed, [name]: text }),
    givenItem,
    activeLoans,
    namedLoans,
    loan,
    chooseLoan: setLoanId,
  };
}
