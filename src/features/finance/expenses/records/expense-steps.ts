/** The rights and texts that the list and the detail page share for what they do with an expense. */
import type { GuardRequirements } from '@/common/access-guards/guard-requirements';

const UPDATES_EXPENSES = { module: 'expenses', permissionLevel: 'update' } as const;

export const EXPENSE_RIGHTS = {
  view: { access: 'finance.expenses.detail' },
  edit: { access: 'finance.expenses.edit' },
  decide: { access: 'finance.expenses.detail.approve', accion: 'aprobarGasto', ...UPDATES_EXPENSES },
  pay: { access: 'finance.expenses.detail.mark_paid', accion: 'saldarGasto', ...UPDATES_EXPENSES },
  cancel: { access: 'finance.expenses.edit', accion: 'cancelarGasto', ...UPDATES_EXPENSES },
  delete: { access: 'finance.expenses.delete' },
} as const satisfies Record<string, GuardRequirements>;

export const CANCEL_TEXTS = {
  effect:
    'Si el dinero salió del cajón, vuelve a él — y si ese corte ya se cerró, la anulación se rechazará en vez de reescribirlo.',
  done: 'Gasto anulado. Si había salido del cajón, el dinero volvió a él',
};
