/** The tabs of one page that the role sees. */
import { canGive, SOLO_PUEDES_DAR_TEXT } from '@/common/rules/roles/give-rule';
import { nodeLabel } from '@/common/rules/roles/node-labels';
import { useGiverView } from '../model/editor-store';
import { grantCoverage, includedByParent } from '../model/grant-views';
import { quotedLabels } from '../model/labels';
import { childScreens, GRANTED_APART_TITLES, grantedApartReason } from '../model/tree-lookups';
import { GrantCheckbox, joinNotes } from './grant-checkbox';
import { ItemCard, parentTabOf, type ItemCardProps } from './item-card';

/**
 * Unlike the action card, this one doesn't disable an entry because its parent is closed; only a
 * reader's view or a giver's limit does that.
 */
export function RoleTabsCard({ page, grants, editable, matches, wide }: ItemCardProps) {
  const giver = useGiverView();
  // Keeps sub-pages that are open even in part, to name what a half-open tab consists of.
  const visibleSubPages = (key: string) => childScreens(key).filter((child) => grantCoverage(grants, child) !== 'none');
  return (
    <ItemCard title="Pestañas" empty="Sin pestañas." wide={wide}>
      {page.tabs.map((key) => {
        // "some" draws the box as indeterminate, "all" as ticked and "none" as empty.
        const coverage = grantCoverage(grants, key);
        // Applies to a half-open tab too, since ticking it would open more. A fully open tab is
        // never refused, so it can still be closed by a giver who couldn't open it.
        const isRefused = editable && coverage !== 'all' && !canGive(giver, key, 'open');
        // A tab inside another tab is labelled with both names, parent first, so that equal names
        // can be told apart.
        const [parentTab, reason] = [parentTabOf(key), grantedApartReason(key)];
        return (
          <GrantCheckbox
            key={key}
            k={key}
            label={parentTab ? `${nodeLabel(parentTab)} › ${nodeLabel(key)}` : nodeLabel(key)}
            checked={coverage === 'some' ? 'indeterminate' : coverage === 'all'}
            disabled={!editable || isRefused}
            isMatch={matches?.has(key)}
            notes={joinNotes(
              reason && GRANTED_APART_TITLES[reason],
              includedByParent(grants, key) && 'Incluida por la sección completa',
              coverage === 'some' && `Sólo una parte: ${quotedLabels(visibleSubPages(key))}`,
              isRefused && SOLO_PUEDES_DAR_TEXT,
            )}
          />
        );
      })}
    </ItemCard>
  );
}
