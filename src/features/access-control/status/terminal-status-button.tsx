/** Says in the sidebar how the terminals are, and opens the help for the one that is worst off. */
import { LoaderCircle, TriangleAlert } from 'lucide-react';
import { createElement, useState } from 'react';
import { mergeClassNames } from '@/common/ui/class-names';
import { Tooltip, TooltipContent, TooltipTrigger } from '@/common/ui/overlays/tooltip';
import { isProblemTone } from './terminal-guide';
import { TerminalHelpDialog } from './terminal-help-dialog';
import { terminalStateIcon } from './terminal-state-icon';
import { useTerminalStatusStore } from './terminal-status-store';
import { terminalSummary } from './terminal-summary';

/**
 * A null `icon` leaves the choice to the state of the terminal. The other two tones bring their
 * own icon, whatever the state is.
 */
const TONES = {
  ok: { icon: null, dot: 'bg-success', text: 'text-secondary' },
  checking: { icon: LoaderCircle, dot: 'bg-current', text: 'text-secondary [&_svg]:animate-spin' },
  warning: { icon: TriangleAlert, dot: 'bg-warning', text: 'text-warning' },
  error: { icon: null, dot: 'bg-danger', text: 'text-danger' },
};

export function TerminalStatusButton({ isCollapsed }: { isCollapsed: boolean }) {
  // The selector hands back the stored record itself and the list is made outside it. Making it
  // inside would give zustand a new array each time, which it would take for a change.
  const summary = terminalSummary(Object.values(useTerminalStatusStore(({ byDeviceId }) => byDeviceId)));
  // The help stays with the terminal whose problem it opened on: once that one recovers, another is the worst. While all
  // work it follows the worst, so that a re-check shows what it found.
  const [help, setHelp] = useState<{ open: boolean; deviceId?: string }>({ open: false });
  // Has to stay below the hooks, which React needs to run in the same order on each render.
  // Without a summary nothing is drawn, and an open help goes away too.
  if (!summary) return null;
  const { tone, label, state, deviceId } = summary;
  const { dot, text } = TONES[tone];
  // With tone `error` and state LINK_DOWN this is the unplugged cable. Several problems of
  // different kinds have a null state and get the crossed-out Wi-Fi.
  const icon = TONES[tone].icon ?? terminalStateIcon(state);
  const isProblem = isProblemTone(tone);

  // A click stores a whole new object, so with tone `ok` the id of an earlier opening is dropped
  // and the dialog follows the worst terminal. Closing spreads `help` and changes only `open`: the
  // id stays, and the text doesn't jump to another terminal on the way out.
  return (
    <>
      <Tooltip>
        <TooltipTrigger
          id="terminal-status-indicator"
          data-terminal-tone={tone}
          aria-label={isCollapsed ? label : undefined}
          aria-haspopup="dialog"
          className={mergeClassNames(
            'flex min-h-7 w-full cursor-pointer items-center gap-2.5 rounded-control px-2.5 text-left text-sm select-none hover:bg-hovered',
            isCollapsed && 'justify-center px-0',
            text,
          )}
          onClick={() => setHelp({ open: true, ...(tone !== 'ok' && { deviceId }) })}
        >
          <span aria-hidden className={mergeClassNames('relative size-1.5 shrink-0 rounded-full', dot)}>
            {isProblem && <span className="absolute inset-0 rounded-full bg-inherit motion-safe:animate-ping" />}
          </span>
          {!isCollapsed && (
            <>
              <span className="min-w-0 flex-1 py-1 leading-tight">{label}</span>
              {createElement(icon, { 'aria-hidden': true, className: 'size-3.5 shrink-0' })}
            </>
          )}
        </TooltipTrigger>
        <TooltipContent side={isCollapsed ? 'right' : 'top'}>
          {isProblem ? `${label} — clic para ver cómo solucionarlo` : label}
        </TooltipContent>
      </Tooltip>
      <TerminalHelpDialog {...help} onOpenChange={(open) => setHelp({ ...help, open })} />
    </>
  );
}
