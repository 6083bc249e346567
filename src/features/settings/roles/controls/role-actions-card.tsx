/** What the role may do on one page. */
import { canGive, SOLO_PUEDES_DAR_TEXT } from '@/common/rules/roles/give-rule';
import { useGiverView } from '../model/editor-store';
import { isActionGranted, parentVisible } from '../model/grant-views';
import { quotedLabels } from '../model/labels';
import { accessDef } from '../model/tree-lookups';
import { GrantCheckbox, joinNotes } from './grant-checkbox';
import { giveScreenFirst, ItemCard, labelWithTab, type ItemCardProps } from './item-card';

/**
 * An action can be ticked only if the role sees its screen and the giver may give it; the notes
 * say which of the two is lacking.
 */
export function RoleActionsCard({ page, grants, editable, matches, wide }: ItemCardProps) {
  const giver = useGiverView();
  return (
    <ItemCard title="Qué puede hacer" empty="Sin acciones que conceder aquí." wide={wide}>
      {page.actions.map((key) => {
        const [isGranted, seesScreen] = [isActionGranted(grants, key), parentVisible(grants, key)];
        // An action already granted is never refused, so a giver who couldn't grant it can still
        // take it away. With the screen closed this stays false, and only the note about the
        // screen appears.
        const isRefused = editable && seesScreen && !isGranted && !canGive(giver, key, 'allowed');
        // Figures and other nodes that come with the action are named even before it is ticked.
        const implied = accessDef(key)!.implies ?? [];
        return (
          <GrantCheckbox
            key={key}
            k={key}
            label={labelWithTab(key)}
            checked={isGranted}
            disabled={!editable || !seesScreen || isRefused}
            isMatch={matches?.has(key)}
            notes={joinNotes(
              implied.length > 0 && `Incluye ver: ${quotedLabels(implied)}`,
              !seesScreen && giveScreenFirst(key),
              isRefused && SOLO_PUEDES_DAR_TEXT,
            )}
          />
        );
      })}
    </ItemCard>
  );
}
