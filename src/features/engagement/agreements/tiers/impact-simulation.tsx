/** What the tiers, as they are typed, cost the gym: today and at every jump. */
import { useState } from 'react';
import { formatMoney } from '@/common/money/money-display';
import { countOf } from '@/common/text/counts';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardContent, CardFooter, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import type { BenefitType } from '../agreement-texts';
import { simulateTier, simulationCounts } from './simulate-tiers';
import type { CoveredPlan, TierDraftRow } from './tier-draft';

interface ImpactSimulationProps {
  /**
   * Rows of the draft as they stand in the editor, so the figures follow the typing without a
   * save.
   */
  rows: readonly TierDraftRow[];
  benefitType: BenefitType;
  /**
   * The count taken as today's. It feeds the sentence at the top and picks out the highlighted
   * line of the table.
   */
  memberCount: number;
  /**
   * When empty, a text takes the place of the simulation; with a single plan the selector is left
   * out.
   */
  plans: readonly CoveredPlan[];
  /** Why the till charges something else today. */
  warning: string | null;
}

/**
 * Splits off `plans`, which only the selector needs, and passes the rest unchanged to `Impact`
 * together with the one plan chosen.
 */
export function ImpactSimulation({ plans, ...draft }: ImpactSimulationProps) {
  // Holds the id and not the plan, so a new price in `plans` shows up without choosing again.
  const [chosenId, setChosenId] = useState('');
  // Falls back to the first plan until one is chosen, and also when the chosen one is no longer in
  // the list. The result is undefined only if there are no plans.
  const plan = plans.find(({ id }) => id === chosenId) ?? plans[0];
  return (
    <Card aria-label="Impacto estimado" className="overflow-hidden">
      <CardHeader className="items-center justify-between">
        <CardTitle>Impacto estimado</CardTitle>
        {plans.length > 1 && (
          <SelectField aria-label="Plan a simular" value={plan?.id} onValueChange={setChosenId} className="h-8 w-64">
            {plans.map(({ id, name, price }) => (
              <SelectItem key={id} value={id}>{`${name} · ${formatMoney(price)}`}</SelectItem>
            ))}
          </SelectField>
        )}
      </CardHeader>
      {plan ? (
        <Impact {...draft} plan={plan} />
      ) : (
        <CardContent className="text-secondary">
          Para simular el impacto hace falta al menos un plan de membresía activo.
        </CardContent>
      )}
    </Card>
  );
}

/**
 * Rendered only once there is a plan, so it needs no check for a missing one. It keeps no state: a
 * change in the draft, the plan or the count works out all the figures again.
 */
function Impact({
  rows,
  benefitType,
  memberCount,
  plan,
  warning,
}: Omit<ImpactSimulationProps, 'plans'> & { plan: CoveredPlan }) {
  // The sentence and the table share this function, so the line marked «hoy» shows the same
  // monthly gift as the text above it. Only the number of members varies between calls; rows,
  // benefit and plan stay fixed.
  const simulate = (count: number) => simulateTier(rows, benefitType, plan, count);
  // The whole count is put on the selected plan, so the totals describe that case and not the real
  // mix of plans.
  const today = simulate(memberCount);
  return (
    <>
      <CardContent className="flex-none gap-1 pt-3 [&_strong]:font-semibold [&_strong]:tabular-nums">
        {warning && (
          <Alert kind="warning" className="mb-1">
            {warning}
          </Alert>
        )}
        <p>
          Con <strong>{countOf(memberCount, 'socio', 'socios')}</strong> en el plan {plan.name} (
          {formatMoney(plan.price)}) facturas <strong>{formatMoney(today.billed)}</strong> y regalas{' '}
          <strong>{formatMoney(today.given)}</strong> al mes.
        </p>
        <p className="text-sm text-secondary">
          Precio final por socio: {formatMoney(today.finalPrice)} · descuento efectivo {today.effectivePercentage}%
        </p>
      </CardContent>
      <Table>
        <TableHeader>
          <TableRow>
            <TableHead>Socios</TableHead>
            <TableHead>Tramo</TableHead>
            <TableHead className="text-right">Descuento por socio</TableHead>
            <TableHead className="text-right">Regalas al mes</TableHead>
          </TableRow>
        </TableHeader>
        <TableBody>
          {simulationCounts(rows, memberCount).map((count) => {
            // Each line is simulated with its own count, and may reach another tier. A label of
            // blanks alone gives way to the minimum: a tier from 10 members without a label reads
            // «10+». A count that reaches no tier says so instead.
            const { tier, givenPerMember, given } = simulate(count);
            return (
              <TableRow key={count} data-state={count === memberCount ? 'selected' : undefined}>
                <TableCell className="font-medium">
                  {count} {count === memberCount && <Badge color="blue">hoy</Badge>}
                </TableCell>
                <TableCell>{tier ? tier.label.trim() || `${tier.minMembers}+` : '— sin tramo'}</TableCell>
                <TableCell className="text-right">{formatMoney(givenPerMember)}</TableCell>
                <TableCell className="text-right">{formatMoney(given)}</TableCell>
              </TableRow>
            );
          })}
        </TableBody>
      </Table>
      <CardFooter className="text-xs">
        Este cálculo asume que todos renuevan el mismo mes. Cada socio recibe su tramo en su siguiente renovación, no al
        activarse el tramo.
      </CardFooter>
    </>
  );
}
