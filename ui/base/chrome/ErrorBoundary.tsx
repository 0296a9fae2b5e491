import { Component, type ErrorInfo, type ReactNode } from 'react'

interface Props {
  children: ReactNode
  /** Shown in place of the failed children. Without a fallback, an error report fills the window. */
  fallback?: (tryAgain: () => void) => ReactNode
  /** When this value changes after a failure, the children are drawn again. */
  resetKey?: string
}

interface State {
  error?: Error
}

/** Shows what went wrong in place of an empty window, also when a page's code can't be loaded. */
export class ErrorBoundary extends Component<Props, State> {
  override state: State = {}

  static getDerivedStateFromError(error: Error): State {
    return { error }
  }

  override componentDidCatch(error: Error, info: ErrorInfo): void {
    console.error('The page failed while it was drawn:', error, info.componentStack)
  }

  override componentDidUpdate({ resetKey }: Props): void {
    if (this.state.error && resetKey !== this.props.resetKey) this.tryAgain()
  }

  override render(): ReactNode {
    const { children, fallback } = this.props
    const { error } = this.state
    if (!error) return children
    if (fallback) return fallback(this.tryAgain)
    return (
      <div className="crash">
        <h1>Something went wrong</h1>
        <pre>
          {error.message}
          {'\n\n'}
          {error.stack}
        </pre>
        <button type="button" className="button button-primary" onClick={() => window.location.reload()}>
          Reload
        </button>
      </div>
    )
  }

  private tryAgain = () => this.setState({ error: undefined })
}
