/** The five tabs of the statistics and the cards that each holds. */
import { ChartLine, Package, Receipt, ShoppingCart, Wallet } from 'lucide-react';
import type { ReactNode } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { Card } from '@/common/ui/display/card';
import { MaskedFigure } from '@/common/ui/display/masked-figure';
import type { RangeSales } from '@/features/finance/cash-register/public/cash-range-summary';
import { CASH_OUTFLOW_LABELS } from '@/features/finance/expenses/public/expense-labels';
import type { ExpensesRangeSummary } from '@/features/finance/expenses/public/expense-statistics';
import { IncomeDistributionCard } from '../parts/income-distribution-card';
import type { KeptIncome } from '../parts/kept-income';
import { Columns } from '../parts/report-card';
import { ExpenseBreakdownCard, IncomeBreakdownCard } from './breakdown-cards';
import { FinancialTrendCard } from './financial-trend-card';
import {
  ExpensePaymentMethodsCard,
  IncomePaymentMethodsCard,
  PaymentMethodByConceptCard,
} from './payment-method-cards';
import { SalesStatsCard, TopProductsCard } from './sales-cards';
import { AMOUNTS_FIGURE } from './statistics-summary-cards';

/**
 * The keys tie a tab to its cards. `as const` keeps them as literal types, and cardsOf must return
 * an entry under each of them, so a sixth tab added here does not compile until cardsOf has
 * content for it.
 */
const STATISTICS_TABS = [
  { key: 'overview', access: 'reports.statistics.overview', label: 'Resumen', icon: ChartLine },
  { key: 'income', access: 'reports.statistics.income', label: 'Ingresos', icon: Wallet },
  {
    key: 'expenses',
    access: 'reports.statistics.expenses',
    label: CASH_OUTFLOW_LABELS.recordedExpenses,
    icon: Receipt,
  },
  { key: 'sales', access: 'reports.statistics.sales', label: 'Ventas', icon: ShoppingCart },
  { key: 'products', access: 'reports.statistics.products', label: 'Productos', icon: Package },
] as const;

interface StatisticsTabsProps {
  /**
   * The trend card takes its dateFrom and dateTo from here, so income and expenses have to be
   * summed over the same range for the cards to agree with the trend.
   */
  sales: RangeSales;
  /**
   * Gives the total for the breakdown by type, whose parts come from sales.
   */
  income: KeptIncome;
  expenses: ExpensesRangeSummary;
}

/**
 * Builds the content of all the tabs in one go, keyed like STATISTICS_TABS. This only creates
 * elements: a card's own code runs when React renders the tab that holds it.
 */
function cardsOf({ sales, income, expenses }: StatisticsTabsProps) {
  // pendingTotal goes to the breakdown in the expenses tab alone; the same card in the overview is
  // drawn without it.
  const { categoryBreakdown, totalExpense, pendingTotal } = expenses;
  // This element and byMethod stand in both the overview and the income tab. React makes a
  // separate instance in each place, so state inside a card is not shared between the two tabs.
  const byType = <IncomeBreakdownCard incomeByType={sales.incomeByType} totalIncome={income.totalIncome} />;
  const byMethod = <IncomePaymentMethodsCard byPaymentMethod={income.byPaymentMethod} topupCost={income.topupCost} />;
  return {
    overview: (
      <>
        <FinancialTrendCard dateFrom={sales.dateFrom} dateTo={sales.dateTo} />
        <Columns>
          {byType}
          <ExpenseBreakdownCard categorySummary={categoryBreakdown} totalExpense={totalExpense} />
        </Columns>
        {byMethod}
      </>
    ),
    income: (
      <>
        <Columns>
          {byType}
          {byMethod}
        </Columns>
        <PaymentMethodByConceptCard byConcept={sales.paymentMethodsByConcept} />
      </>
    ),
    expenses: (
      <>
        <ExpenseBreakdownCard
          categorySummary={categoryBreakdown}
          totalExpense={totalExpense}
          pendingTotal={pendingTotal}
        />
        <ExpensePaymentMethodsCard byPaymentMethod={expenses.byPaymentMethod} totalExpense={totalExpense} />
      </>
    ),
    sales: (
      <>
        <SalesStatsCard stats={sales.salesStats} />
        <IncomeDistributionCard data={sales} />
      </>
    ),
    products: <TopProductsCard topProducts={sales.topProducts} />,
  } satisfies Record<(typeof STATISTICS_TABS)[number]['key'], ReactNode>;
}

/**
 * Two checks work apart here: useVisibleTabs decides which tabs there are, and the mode of
 * AMOUNTS_FIGURE decides whether they hold cards or the notice. A reader without the amounts
 * therefore keeps the tabs and finds the same notice in each.
 */
export function StatisticsTabs(figures: StatisticsTabsProps) {
  const mode = useFigure(AMOUNTS_FIGURE);
  const { tabs } = useVisibleTabs(STATISTICS_TABS);
  // Any mode but 'show' gives null, so no card receives an amount, not even a hidden one. With
  // null, `cards?.[tab.key]` is undefined and the `??` below picks the notice.
  const cards = mode === 'show' ? cardsOf(figures) : null;
  return (
    <DynamicTabs
      contentClassName="flex flex-col gap-3 pt-3 pb-0"
      tabs={tabs.map((tab) => ({
        ...tab,
        content: cards?.[tab.key] ?? <AmountsHiddenNotice isMasked={mode === 'mask'} />,
      }))}
    />
  );
}

/**
 * StatisticsTabs stands above this constant and can still use it, because it reads it while
 * rendering, when the module has already run. In the mode 'mask' the masked figure stands over the
 * sentence; in the other modes without amounts the sentence stands alone.
 */
const AmountsHiddenNotice = ({ isMasked }: { isMasked: boolean }) => (
  <Card className="h-64 items-center justify-center gap-1 text-secondary">
    {isMasked && <MaskedFigure figure={AMOUNTS_FIGURE} className="font-display text-3xl" />}
    <p>Tu perfil no incluye los importes de las estadísticas.</p>
  </Card>
);
