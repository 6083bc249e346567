/** The small control that stands beside a menu entry, a tab, a button or a figure in "Editar aquí". */
import { EyeOff } from 'lucide-react';
import type { MouseEvent, ReactNode } from 'react';
import type { AccessGrants } from '@/common/access/effective-access';
import { canGive, SOLO_PUEDES_DAR_TEXT } from '@/common/rules/roles/give-rule';
import { nodeLabel } from '@/common/rules/roles/node-labels';
import { badgeVariants, type BadgeColor } from '@/common/ui/display/badge';
import { FigureModeControl, FigureProtectionNote } from '../controls/figure-controls';
import { editGrants, useEditorGrants, useGiverView } from '../model/editor-store';
import { toggleNode } from '../model/grant-operations';
import { grantCoverage, isActionGranted, parentVisible } from '../model/grant-views';
import { kindOf } from '../model/tree-lookups';

/** The control may stand inside a link or a row that opens on a click. */
function keepClick(click: MouseEvent) {
  // Stopping propagation alone would not keep a surrounding link from being followed, as that is
  // the browser's default action.
  click.preventDefault();
  click.stopPropagation();
}

/**
 * Whatever is neither an action nor a figure, an unknown key included, ends as a page chip. The
 * figure's controls handle their own clicks; the wrapper then catches these as they bubble up.
 */
export function AccessControl({ k }: { k: string }) {
  const grants = useEditorGrants();
  if (kindOf(k) === 'action') return <ActionAccessChip k={k} grants={grants} />;
  if (kindOf(k) !== 'figure') return <PageAccessChip k={k} grants={grants} />;
  return (
    <span
      role="presentation"
      className="inline-flex flex-wrap items-center gap-x-2 gap-y-1 font-sans font-normal"
      onClick={keepClick}
    >
      <FigureModeControl k={k} grants={grants} size="sm" />
      <FigureProtectionNote k={k} grants={grants} />
    </span>
  );
}

interface ChipProps {
  k: string;
  /** Read aloud after the node's name. */
  state: string;
  /**
   * Read aloud only while there is no refusal, which takes its place.
   */
  hint: string;
  /** Why it can't be pressed. */
  refusal: string | null;
  /** Whether a press gives the node or takes it away. */
  gives: boolean;
  /**
   * Left out by page chips, so that they carry no aria-pressed attribute.
   */
  pressed?: boolean;
  color: BadgeColor;
  children: ReactNode;
}

/**
 * A refusal does three things at once: it replaces the hint in the spoken label, becomes the
 * tooltip and disables the button.
 */
const Chip = ({ k, state, hint, refusal, gives, pressed, color, children }: ChipProps) => (
  <button
    type="button"
    data-access-chip={k}
    aria-label={`«${nodeLabel(k)}»: ${state}. ${refusal ?? hint}`}
    aria-pressed={pressed}
    title={refusal ?? undefined}
    disabled={refusal !== null}
    className={badgeVariants({
      color,
      className:
        'h-6 gap-1 border-dashed border-current bg-card px-1.5 not-disabled:hover:border-solid disabled:cursor-not-allowed disabled:opacity-60',
    })}
    onClick={(click) => {
      // Runs before the double-click test, so that the ignored second click doesn't reach the link
      // or row either.
      keepClick(click);
      // The second click of a double one would take back what the first has given.
      if (click.detail <= 1) editGrants((grants) => toggleNode(grants, k, gives));
    }}
  >
    {children}
  </button>
);

const PAGE_CHIPS = {
  all: { children: '✓', state: 'Lo ve', hint: 'tocar para ocultar', color: 'green' },
  some: { children: 'parcial', state: 'Lo ve en parte', hint: 'tocar para darlo entero', color: 'orange' },
  none: {
    children: (
      <>
        <EyeOff aria-hidden />
        oculto
      </>
    ),
    state: 'No lo ve',
    hint: 'tocar para mostrar',
    color: 'default',
  },
} as const;

function PageAccessChip({ k, grants }: { k: string; grants: AccessGrants }) {
  const giver = useGiverView();
  const coverage = grantCoverage(grants, k);
  // A partial screen counts as still to be given: a press leads from "some" to "all", the next one
  // to "none", and no press leads back to "some".
  const gives = coverage !== 'all';
  // The rule is asked only when a press would give; taking a screen away is not refused here.
  const refusal = gives && !canGive(giver, k, 'open') ? SOLO_PUEDES_DAR_TEXT : null;
  return <Chip k={k} gives={gives} refusal={refusal} {...PAGE_CHIPS[coverage]} />;
}

function ActionAccessChip({ k, grants }: { k: string; grants: AccessGrants }) {
  const giver = useGiverView();
  const isAllowed = isActionGranted(grants, k);
  const ruleRefusal = isAllowed || canGive(giver, k, 'allowed') ? null : SOLO_PUEDES_DAR_TEXT;
  // A hidden parent screen outranks the rule's refusal: normalizing drops an action whose screen
  // isn't visible, so a press would have no effect. It also disables the chip when the giver could
  // grant the action.
  return (
    <Chip
      k={k}
      state={isAllowed ? 'puede' : 'no puede'}
      hint="Tocar para cambiar"
      refusal={parentVisible(grants, k) ? ruleRefusal : 'El rol no ve la pantalla donde está'}
      gives={!isAllowed}
      pressed={isAllowed}
      color={isAllowed ? 'green' : 'default'}
    >
      {isAllowed ? '✓ puede' : 'no puede'}
    </Chip>
  );
}
