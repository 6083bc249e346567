/** The last resort when a screen fails to draw: says what happened, and only a reload leads out of it, to another page. */
import { Component, type ErrorInfo, type ReactNode } from 'react';
import { Button } from '@/common/ui/controls/button';
import { Notice } from '@/common/ui/feedback/notice';
import { reloadAtHome } from './routing/window-router';

interface AppErrorBoundaryState {
  error: Error | null;
}

export class AppErrorBoundary extends Component<{ children: ReactNode }, AppErrorBoundaryState> {
  /**
   * null means that the children are drawn. Nothing here sets it back, so the notice stays until
   * the reload.
   */
  override state: AppErrorBoundaryState = { error: null };

  /**
   * Code can throw anything. Wrapping matters most for `throw null`: kept as it is, it would look
   * like no error in `render`, but it becomes an Error with the message "null".
   */
  static getDerivedStateFromError(thrown: unknown): AppErrorBoundaryState {
    return { error: thrown instanceof Error ? thrown : new Error(String(thrown)) };
  }

  /**
   * Does the logging apart from the state change, because React expects `getDerivedStateFromError`
   * to have no side effects.
   */
  override componentDidCatch(error: Error, { componentStack }: ErrorInfo) {
    console.error('[AppErrorBoundary] render crash:', error, componentStack);
  }

  override render() {
    const { error } = this.state;
    if (!error) return this.props.children;
    return (
      <div role="alert" className="glass-canvas flex h-dvh">
        <Notice
          className="max-w-lg"
          title="Algo salió mal"
          description={<span className="wrap-anywhere">{error.message}</span>}
          action={<Button onClick={reloadAtHome}>Recargar aplicación</Button>}
        />
      </div>
    );
  }
}
