/** Proposes the period after the employee's last one, until the user touches the dates. */
import { useEffect, useEffectEvent, useState } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { nextPayrollPeriod, type PayrollPeriod } from '@/common/rules/payroll/period-pay';
import { useLastPaidPeriodEnd } from '../public/payroll-payments';

interface PayPeriodAutofill {
  open: boolean;
  /** Empty while none is chosen. */
  employeeId: string;
  apply: (period: PayrollPeriod) => void;
}

export function usePayPeriodAutofill({ open, employeeId, apply }: PayPeriodAutofill) {
  const zone = useGymTimeZone();
  const { lastPeriodEnd, isLoaded } = useLastPaidPeriodEnd(employeeId, { enabled: open });
  const [isTouched, setTouched] = useState(false);
  const [proposedFor, setProposedFor] = useState(employeeId);
  // Another employee starts untouched. Set during the render, so no effect runs with the previous
  // employee's flag.
  if (proposedFor !== employeeId) {
    setProposedFor(employeeId);
    setTouched(false);
  }
  // Waits for the read: before it, a missing last period can't be told from one still loading.
  const isWanted = open && employeeId !== '' && isLoaded && !isTouched;
  // `apply` is a new function in each render; as an effect event it stays current without setting
  // off the effect.
  const propose = useEffectEvent(() => apply(nextPayrollPeriod({ lastPeriodEnd, timeZone: zone })));
  useEffect(() => {
    if (isWanted) propose();
  }, [isWanted, employeeId, lastPeriodEnd, zone]);
  return { markTouched: () => setTouched(true), restart: () => setTouched(false) };
}
