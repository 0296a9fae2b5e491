/*
 * Mounts a showcase page that draws the shared base components twice, in a light and a dark
 * column. The module first sets the theme class on the root element, then calls
 * `keepKeyboardPlace`, then renders `Gallery`, which puts `Components` and `ListsAndForms` into
 * each column. Each copy of `Components` holds its own state, so a choice made in one column
 * leaves the other as it was. The tooltip provider and the toaster sit outside the columns and
 * serve both.
 */
import {
  Check,
  Copy,
  Download,
  List,
  Pencil,
  Pin,
  Plus,
  Search,
  Trash2,
  TriangleAlert,
  Webcam,
  X,
} from 'lucide-react'
import { useState } from 'react'
import { createRoot } from 'react-dom/client'
import { AppToaster } from '../base/chrome/AppToaster'
import { OfflineBanner } from '../base/chrome/OfflineBanner'
import { toast } from '../base/chrome/toast'
import { Badge } from '../base/components/Badge'
import { Button, IconButton } from '../base/components/Button'
import { Card, EmptyState, RoundSign } from '../base/components/Card'
import { Choices } from '../base/components/Choices'
import { StopRecordingIcon, Wave } from '../base/components/icons'
import { Field, Input, PasswordInput } from '../base/components/Input'
import { ContextMenu, MenuItem } from '../base/components/ContextMenu'
import { keepKeyboardPlace } from '../base/components/keyboard-place'
import { Picker, PickerField } from '../base/components/Picker'
import { TabList, Tabs } from '../base/components/Tabs'
import { TooltipProvider } from '../base/components/Tooltip'
import { LoadingSpinner, WaitingLine } from '../base/components/Waiting'
import { ConfirmDialog } from '../base/dialogs/ConfirmDialog'
import { LANGUAGE_OPTIONS } from '../base/i18n/language-options'
import '../base/i18n/i18n'
import '../base/styles.css'
import { Group, Line } from './Group'
import { ListsAndForms } from './ListsAndForms'

/**
 * Pickers and choices take `value` and `label`, so `code` is renamed here. The type of `value`
 * carries over and also types the `language` state below.
 */
const languages = LANGUAGE_OPTIONS.map(({ code, label }) => ({ value: code, label }))
/**
 * The label doubles as the value, so the starting state `'Transcript'` has to match an entry
 * letter for letter.
 */
const views = ['Transcript', 'Translation', 'Summary', 'Mind map'].map(label => ({ value: label, label }))
const forms = ['Password', 'Email code'].map(label => ({ value: label, label }))
/**
 * `as const` keeps the names as literal types, which `Button` can check; without it each would be
 * a plain string. Every entry yields one row of five buttons: plain, with an icon, busy, disabled
 * and small.
 */
const variants = ['primary', 'secondary', 'soft', 'quiet', 'danger', 'danger-quiet'] as const

/**
 * Both theme columns mount this, so anything that must exist once for the page belongs in
 * `Gallery` or at the end of the module.
 */
function Components() {
  // One state feeds the first picker, the picker field and the choices, so a pick in one of them
  // moves the others. The picker with the fixed empty value goes on showing its placeholder,
  // though picking in it still changes this shared language. The disabled one stays at `zh`.
  const [language, setLanguage] = useState<(typeof languages)[number]['value']>('en')
  // Drives the plain tabs alone; the segmented ones have their own state in `form`.
  const [view, setView] = useState('Transcript')
  const [form, setForm] = useState('Password')
  // Holds which sample dialog is open, and `undefined` means none. A single `ConfirmDialog` serves
  // all four kinds by turning the kind into props: `'danger'` gives kind `prompt`, tone `danger`,
  // appearance `standard` and variant `destructive`, while `'panel'` differs from it by tone
  // `default` and appearance `panel`. Confirming and cancelling both just reset this to
  // `undefined`, so nothing is deleted.
  const [dialog, setDialog] = useState<'prompt' | 'danger' | 'failure' | 'panel'>()
  // A fragment adds no element of its own, so the groups become direct children of the column that
  // carries the theme class. The toast buttons use the kind as the method name, so `'info'` calls
  // `toast.info('This is info')`; a kind added to that list needs a method of the same name.
  return (
    <>
      <OfflineBanner onClose={() => {}} />
      <Group title="Buttons: normal, busy, disabled, small">
        {variants.map(variant => (
          <Line key={variant}>
            <Button variant={variant}>Add Device</Button>
            <Button variant={variant} icon={Plus}>
              Add Device
            </Button>
            <Button variant={variant} busy>
              Saving…
            </Button>
            <Button variant={variant} disabled>
              Add Device
            </Button>
            <Button variant={variant} small icon={Copy}>
              Copy
            </Button>
          </Line>
        ))}
        <Line>
          <IconButton icon={Download} label="Download" />
          <IconButton icon={Download} label="Download" disabled />
          <IconButton icon={StopRecordingIcon} label="End meeting" danger />
          <IconButton icon={Pencil} label="Rename" small />
        </Line>
      </Group>

      <Group title="Text fields">
        <div className="grid grid-cols-2 items-start gap-4">
          <Field label="Bypass Rules" hint="Separate hosts with semicolons, commas, or newlines.">
            <Input placeholder="<local>;localhost;127.0.0.1;::1" />
          </Field>
          <Field label="Username">
            <Input defaultValue="Ines Moreau" after={<span className="input-counter">11/30</span>} />
          </Field>
          <Field error="Password must be at least 8 characters">
            <PasswordInput defaultValue="12345" aria-label="Password" />
          </Field>
          <Input large placeholder="Enter your email" />
          <Input disabled defaultValue="http://127.0.0.1:7890" />
        </div>
      </Group>

      <Group title="Pickers and menus">
        <Line>
          <span className="muted">
            Audio: <Picker label="Language" value={language} options={languages} onChange={setLanguage} />
          </span>
          <Picker
            label="Language"
            value=""
            placeholder="Not selected"
            options={languages}
            onChange={setLanguage}
          />
          <Picker label="Language" value="zh" options={languages} onChange={setLanguage} disabled />
        </Line>
        <Line>
          <PickerField
            label="Language"
            value={language}
            options={languages}
            onChange={setLanguage}
            className="w-55"
          />
          <ContextMenu label="Meeting actions" target={<span className="muted">Right click</span>}>
            <MenuItem icon={Pin}>Pin</MenuItem>
            <MenuItem icon={Pencil}>Rename</MenuItem>
            <MenuItem icon={Trash2} danger>
              Delete
            </MenuItem>
          </ContextMenu>
        </Line>
      </Group>

      <Group title="Choices">
        <Choices label="Language" value={language} options={languages} onChange={setLanguage} />
        <Tabs value={view} onChange={setView}>
          <TabList tabs={views} />
        </Tabs>
        <Tabs value={form} onChange={setForm} className="w-82">
          <TabList tabs={forms} segmented />
        </Tabs>
      </Group>

      <Group title="Status">
        <Line>
          <Badge tone="accent" sign="voice">
            Recording
          </Badge>
          <Badge tone="success" sign="dot">
            Connected
          </Badge>
          <Badge sign="dot">Disconnected</Badge>
          <Badge>Waiting</Badge>
        </Line>
        <Line>
          <RoundSign icon={Search} />
          <RoundSign icon={Check} tone="success" />
          <RoundSign icon={TriangleAlert} tone="warning" />
          <RoundSign icon={X} tone="danger" />
          <LoadingSpinner />
          <WaitingLine>Searching…</WaitingLine>
          <Wave />
        </Line>
      </Group>

      <Group title="Toasts, dialogs">
        <Line>
          {(['success', 'info', 'warning', 'error'] as const).map(kind => (
            <Button key={kind} variant="secondary" small onClick={() => toast[kind](`This is ${kind}`)}>
              {kind}
            </Button>
          ))}
          {(['prompt', 'danger', 'failure', 'panel'] as const).map(kind => (
            <Button key={kind} variant="soft" small onClick={() => setDialog(kind)}>
              {kind}
            </Button>
          ))}
        </Line>
        <ConfirmDialog
          open={dialog !== undefined}
          title="Delete Meeting Record?"
          message="This action cannot be undone."
          kind={dialog === 'failure' ? 'failure' : 'prompt'}
          tone={dialog === 'danger' ? 'danger' : 'default'}
          appearance={dialog === 'panel' ? 'panel' : 'standard'}
          variant={dialog === 'prompt' ? 'default' : 'destructive'}
          onConfirm={() => setDialog(undefined)}
          onCancel={() => setDialog(undefined)}
        />
      </Group>

      <Group title="Empty state, card">
        <EmptyState
          icon={Webcam}
          title="No bound devices"
          text="Connect your AI Camera via USB and bind it to the current account to start using the app"
        >
          <Button>Add Device</Button>
        </EmptyState>
        <Card title="Decisions" icon={List}>
          <div className="prose mt-2">
            <ul>
              <li>
                The pilot starts on <strong>5 May</strong>.
              </li>
              <li>Dock 4 stays on paper until Friday, 9 May.</li>
            </ul>
          </div>
        </Card>
      </Group>
    </>
  )
}

/** Shows both themes side by side. Menus, dialogs and toasts have the theme of the root element. */
function Gallery() {
  // The theme name is both the key and the class of its column, so the styles inside follow the
  // nearest themed wrapper. `AppToaster` stands once after the grid: inside the columns there
  // would be two of them for the same toasts.
  return (
    <TooltipProvider>
      <div className="grid grid-cols-2">
        {['light', 'dark'].map(theme => (
          <div key={theme} className={theme}>
            <Components />
            <ListsAndForms />
          </div>
        ))}
      </div>
      <AppToaster />
    </TooltipProvider>
  )
}

// Picks the theme for what follows the root element rather than a column. Only the exact hash
// `#dark` gives dark; no hash or `#Dark` gives light. It is read once while the module loads, so
// after changing the hash the page has to be reloaded. The assignment replaces whatever classes
// the element had.
document.documentElement.className = window.location.hash === '#dark' ? 'dark' : 'light'
// Called once for the whole page and before the first render, not from a component that is mounted
// twice.
keepKeyboardPlace()
/**
 * The lookup gives null when the page has no element with this id. The check below then skips
 * rendering and leaves the page empty without an error.
 */
const root = document.getElementById('root')
if (root) createRoot(root).render(<Gallery />)
