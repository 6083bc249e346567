/** One page of a module: whether the role sees it, and its tabs, actions and figures. */
import { nodeLabel } from '@/common/rules/roles/node-labels';
import { mergeClassNames } from '@/common/ui/class-names';
import { Card } from '@/common/ui/display/card';
import { GrantedApartBadge } from '../controls/granted-apart-badge';
import { Highlight } from '../controls/highlight';
import type { ItemCardProps } from '../controls/item-card';
import { RoleActionsCard } from '../controls/role-actions-card';
import { RoleFiguresCard } from '../controls/role-figures-card';
import { RoleTabsCard } from '../controls/role-tabs-card';
import { accessDef, parentOf } from '../model/tree-lookups';
import { CoverageControl, useCoverageChoice } from './coverage-control';

/**
 * `wide` is left out because `PageItems` works it out from what the page has.
 */
interface RolePageCardProps extends Omit<ItemCardProps, 'wide'> {
  /** For the module's own page, whose coverage control is the module's. */
  isModulePicking?: boolean;
}

/**
 * `isModulePicking` is taken out first, so that `card` holds just what the item cards accept and
 * can be spread into them.
 */
export function RolePageCard({ isModulePicking = false, ...card }: RolePageCardProps) {
  const { page, grants, editable, matches } = card;
  // Each call keeps its own "some" that is chosen but not granted. For the module's own page
  // nobody sets this one, as no control is drawn here, so the module's state has to arrive as
  // `isModulePicking`.
  const choice = useCoverageChoice(grants, page.key);
  const isRoot = page.depth === 0;
  const title = isRoot ? 'Pantalla principal' : nodeLabel(page.key);
  const { help } = accessDef(page.key)!;
  // The items are offered once something of the page is granted, or while "some" is being picked.
  // Without the second case nobody could get from no access to a part of it, because the parts to
  // tick would stay hidden.
  return (
    <Card role="group" aria-label={title} className="gap-3 p-4">
      <header className="flex flex-wrap items-start justify-between gap-x-4 gap-y-2">
        <div className="min-w-48 flex-1">
          {page.depth > 1 && <p className="text-xs text-secondary">Dentro de «{nodeLabel(parentOf(page.key)!)}»</p>}
          <div className="flex flex-wrap items-center gap-2">
            <h3 className="font-semibold">
              <Highlight when={matches?.has(page.key)}>{title}</Highlight>
            </h3>
            <GrantedApartBadge k={page.key} />
          </div>
          {/* The module's help already stands right above its own page. */}
          {help && !isRoot && <p className="text-sm text-secondary">{help}</p>}
        </div>
        {!isRoot && <CoverageControl k={page.key} choice={choice} editable={editable} />}
      </header>
      {choice.coverage !== 'none' || choice.isPicking || isModulePicking ? (
        <PageItems {...card} />
      ) : (
        <p className="text-sm text-secondary">No ve esta pantalla ni nada de lo que tiene dentro.</p>
      )}
    </Card>
  );
}

/**
 * Lays out one card for each kind of item that the page has, and says so when it has none.
 */
function PageItems(card: ItemCardProps) {
  const { tabs, actions, figures } = card.page;
  // Counts the kinds that aren't empty, not the items: three tabs, no actions and two figures make
  // 2, which gives two columns.
  const count = [tabs, actions, figures].filter((keys) => keys.length > 0).length;
  if (count === 0)
    return (
      <p className="text-sm text-secondary">Se ve entera: no tiene pestañas, acciones ni cifras que decidir aparte.</p>
    );
  // A lone card has the full row to itself, and is told so.
  const wide = count === 1;
  // The `@` sizes follow the width of the module's section, which is the container, not that of
  // the window. Below them the cards stack in one column.
  return (
    <div
      className={mergeClassNames(
        'grid items-start gap-3',
        count === 2 && '@xl:grid-cols-2',
        count === 3 && '@3xl:grid-cols-3',
      )}
    >
      {tabs.length > 0 && <RoleTabsCard {...card} wide={wide} />}
      {actions.length > 0 && <RoleActionsCard {...card} wide={wide} />}
      {figures.length > 0 && <RoleFiguresCard {...card} wide={wide} />}
    </div>
  );
}
