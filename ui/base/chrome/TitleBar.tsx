import logo from '../pictures/logo.svg'
import { IS_MAC } from './platform'

export const APP_LOGO_URL = logo

/** The strip along the top by which the window is moved. With `noBorder` it shows no logo and name either. */
export function TitleBar({ noBorder = false }: { noBorder?: boolean }) {
  if (IS_MAC || noBorder) return <div className="titlebar titlebar-plain" aria-hidden />
  return (
    <header className="titlebar">
      <img src={APP_LOGO_URL} alt="" draggable={false} />
      <span>Kelvane</span>
    </header>
  )
}
