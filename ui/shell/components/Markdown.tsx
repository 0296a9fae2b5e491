import Renderer, { type Components } from 'react-markdown'
import gfm from 'remark-gfm'

const components: Components = {
  // A new window opens in the system's browser; the page itself must stay where it is.
  a: ({ href, children }) => (
    <a href={href} target="_blank" rel="noreferrer" className="link">
      {children}
    </a>
  ),
}
const plugins = [gfm]

/** Text from outside with tables, task lists and links. HTML in it stays text. */
export function Markdown({ children }: { children: string }) {
  return (
    <div className="prose">
      <Renderer remarkPlugins={plugins} components={components}>
        {children}
      </Renderer>
    </div>
  )
}
