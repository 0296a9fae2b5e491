/*
 * Catches errors thrown while the components below it render and shows a crash page with message,
 * stack and a reload button. React first derives the error state, which switches render to that
 * page, and afterwards calls the logging hook.
 */
import { Component, type ErrorInfo, type ReactNode } from 'react'

interface State {
  hasError: boolean
  error?: Error
}

/** Shows what went wrong in place of an empty window, also when a page's code can't be loaded. */
export class ErrorBoundary extends Component<{ children: ReactNode }, State> {
  override state: State = { hasError: false }

  static getDerivedStateFromError(error: Error): State {
    return { hasError: true, error }
  }

  override componentDidCatch(error: Error, info: ErrorInfo): void {
    console.error('The page failed while it was drawn:', error, info.componentStack)
  }

  override render(): ReactNode {
    if (!this.state.hasError) return this.props.children
    const { error } = this.state
    return (
      <div className="crash">
        <h1>Something went wrong</h1>
        <pre>
          {error?.message}
          {'\n\n'}
          {error?.stack}
        </pre>
        <button type="button" className="button button-primary" onClick={this.reload}>
          Reload
        </button>
      </div>
    )
  }

  /**
   * An arrow function in a field keeps "this" bound to the boundary when the button calls it.
   */
  private reload = () => {
    this.setState({ hasError: false, error: undefined })
    window.location.reload()
  }
}
