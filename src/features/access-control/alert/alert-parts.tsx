/** What both views of the access alert are made of. */
import type { ReactNode } from 'react';
import { sumMoney } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import type { AccessEventAlerts } from '@main/bridge/types/door.types';
import type { AccessAlertActions } from './use-access-alert-actions';

export const AlertBody = ({ children }: { children: ReactNode }) => (
  // Focusable, so that a long list without buttons scrolls by keyboard too.
  // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
  <div tabIndex={0} className="flex min-h-0 flex-col gap-4 overflow-y-auto px-6 pb-5 -outline-offset-2 *:shrink-0">
    {children}
  </div>
);

export const AlertSection = ({ title, children }: { title: string; children: ReactNode }) => (
  <section aria-label={title} className="flex flex-col gap-2">
    <h3 className="font-semibold">{title}</h3>
    {children}
  </section>
);

export const AlertLine = ({ children, end }: { children: ReactNode; end?: ReactNode }) => (
  <p className="flex items-baseline justify-between gap-3">
    <span className="min-w-0 truncate">{children}</span>
    <span className="shrink-0 tabular-nums">{end}</span>
  </p>
);

/** A sum of some of the debts would be read as all of them. */
export const TotalPending = ({ alerts, actions }: { alerts: AccessEventAlerts; actions: AccessAlertActions }) =>
  alerts.unseenDebts.length === 0 && (
    <div className="border-t border-line pt-2 font-semibold">
      <AlertLine end={formatMoney(sumMoney(alerts.pendingPayments.map(actions.getEffectiveRemaining)))}>
        Total Pendiente:
      </AlertLine>
    </div>
  );
