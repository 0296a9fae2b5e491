/*
 * Shows the base components for lists, forms, notes and messages in use, with fixed sample texts
 * and working controls. One component holds the state and hands it down as values with setters, so
 * controls that share a value move together, even between the page and a dialog. The handlers
 * change nothing but this state: no task is created, and no skill is installed. The groups are
 * always rendered, while the side sheet and the form dialog follow them and exist just while their
 * flags are set.
 */
import {
  ArrowUp,
  AudioLines,
  Check,
  Clock,
  Inbox,
  Package,
  Paperclip,
  Pencil,
  Play,
  Plus,
  Square,
  Timer,
  Trash2,
} from 'lucide-react'
import { useState } from 'react'
import { Alert } from '../base/components/Alert'
import { Badge, StatusDot } from '../base/components/Badge'
import { Button, IconButton } from '../base/components/Button'
import { EmptyState } from '../base/components/Card'
import { Choices } from '../base/components/Choices'
import { Chip, Composer, RoundButton } from '../base/components/Composer'
import { Entry, EntryList } from '../base/components/Entry'
import { ExternalLink } from '../base/components/ExternalLink'
import { Facts } from '../base/components/Facts'
import { FormRow } from '../base/components/FormRow'
import { Field, Input, PasswordInput, SearchInput, TextArea } from '../base/components/Input'
import { SectionHead } from '../base/components/Page'
import { Progress } from '../base/components/Progress'
import { FilterTabs } from '../base/components/Tabs'
import { Checkbox, Switch } from '../base/components/Toggles'
import { DialogButton } from '../base/dialogs/ModalDialog'
import { FormDialog } from '../base/dialogs/FormDialog'
import { SideSheet } from '../base/dialogs/SideSheet'
import { Group, Line } from './Group'

/**
 * The visible text serves as the value too, so "Every hour" becomes { value: 'Every hour', label:
 * 'Every hour' } with the timer icon. Rewording an entry therefore changes what the state has to
 * hold. The page and the form dialog offer this same list.
 */
const schedules = ['Every 15 minutes', 'Every hour', 'Daily at 9am', 'Weekly (Mon 9am)'].map(label => ({
  value: label,
  label,
  icon: Timer,
}))
/**
 * Unlike the schedules, these keep a short value apart from the label, so a label can be reworded
 * without touching the state. The `text` gives each choice its second line.
 */
const deliveries = [
  { value: 'app', label: 'In the app only', text: 'Run the task and keep the result in the app.' },
  {
    value: 'channel',
    label: 'External channel',
    text: 'Send the final result through a configured channel.',
  },
]

/**
 * Built like the schedules but without an icon; "All" is an ordinary option here, with no special
 * value such as an empty string.
 */
const sources = ['All', 'Built-in', 'Marketplace'].map(label => ({ value: label, label }))

/** Components for lists and forms. */
export function ListsAndForms() {
  // Shared by the switches that can be changed, both checkboxes and the switch in the form dialog.
  // The second checkbox shows the opposite: at the start "Weekly planning" is ticked and
  // "Packaging supplier review" isn't. Ticking the latter passes true, which is stored as false,
  // so the first loses its tick and the switches go off. The entry that is shown as paused doesn't
  // follow this value.
  const [on, setOn] = useState(true)
  // Has to equal one of the values in `schedules` letter for letter, or no option matches. Because
  // it lives here and not in the dialog, a schedule chosen in the form also shows on the page, and
  // stays after Cancel.
  const [schedule, setSchedule] = useState('Daily at 9am')
  // Holds the option's value, not its label: "app" stands for "In the app only".
  const [delivery, setDelivery] = useState('app')
  // One text for two fields, the task search on the page and the skill search in the side sheet,
  // so typing in either changes both. It starts filled to show a search field with content. The
  // entries aren't filtered by it: "Parcel tracking" stays in view although it doesn't contain
  // "brief".
  const [search, setSearch] = useState('brief')
  // Also decides which round button the composer gets. The text is trimmed for that test, so "Hi"
  // brings up the send button, while an empty draft or one of mere spaces shows the stop button.
  // Sending, whether through the composer's own `onSend` or the button, just empties the draft.
  const [draft, setDraft] = useState('')
  // Moves the selected tab and nothing else; the entries below are written out one by one and
  // carry no source to compare with.
  const [source, setSource] = useState('All')
  // Stored the other way round from what the row takes: true gives `open={false}`, so the fallback
  // settings start closed. The state outlives the dialog, so a row that was unfolded is still open
  // when the form is shown again.
  const [folded, setFolded] = useState(true)
  // Set by "New Task" and by opening the first entry, which both lead to the same "Create Task"
  // form without data from the entry. Submit, Cancel and closing each set it to false. That
  // unmounts the dialog, so fields that keep their own text, such as the task name, start afresh
  // next time, while the schedule and the switch keep their state.
  const [editing, setEditing] = useState(false)
  // Separate from `editing`, so neither flag closes the other's surface. The sheet is removed
  // through its `onClose`, but the search text typed in it remains, as that is held by this
  // component.
  const [installing, setInstalling] = useState(false)
  // One element placed in three spots: the first row and the tools of two entries. React mounts a
  // switch of its own for each spot, and they agree because each takes its state from `on`. It has
  // to be made inside the component, since every render needs it with the current value.
  const toggle = <Switch aria-label="Enabled" checked={on} onChange={setOn} />
  return (
    <>
      <Group title="Switches, boxes, progress">
        <Line>
          {toggle}
          <Switch aria-label="Disabled" checked disabled onChange={setOn} />
          <Checkbox checked={on} onChange={setOn}>
            Weekly planning
          </Checkbox>
          <Checkbox checked={!on} onChange={value => setOn(!value)}>
            Packaging supplier review
          </Checkbox>
        </Line>
        <Line>
          <Progress percent={37} label="Downloading" className="w-55" />
          <Button progress={37}>Downloading 37%...</Button>
          <Badge tone="warning">Slow: 5</Badge>
          <Badge tone="danger">Errors: 3</Badge>
          <Badge icon={Check}>Default</Badge>
        </Line>
      </Group>

      <Group title="Notes that stay">
        <Alert>Gateway is not running. Scheduled tasks are unavailable.</Alert>
        <Alert tone="danger" title="Validation failed">
          Invalid bot token. Please check and try again.
        </Alert>
        <Alert tone="success" title="Credentials verified">
          <p>Bot: @dock4</p>
          <p>Server: Warehouse</p>
        </Alert>
        <Alert
          actions={
            <>
              <Button small variant="quiet">
                Run again
              </Button>
              <Button small>Reconnect</Button>
            </>
          }
        >
          Task stream interrupted. You can reconnect.
        </Alert>
        <Alert icon={Package} title="Missing packages">
          <p>imapflow, nodemailer</p>
          <div className="button-row">
            <Button small>Repair</Button>
            <Button small variant="secondary">
              Check again
            </Button>
          </div>
        </Alert>
      </Group>

      <Group title="A list and its tools">
        <SectionHead title="Scheduled Tasks">
          <Button icon={Plus} onClick={() => setEditing(true)}>
            New Task
          </Button>
        </SectionHead>
        <SearchInput label="Search tasks…" value={search} onChange={setSearch} />
        <Line>
          <FilterTabs label="Source" value={source} options={sources} onChange={setSource} />
          <Button small variant="quiet" onClick={() => setInstalling(true)}>
            Install Skill
          </Button>
        </Line>
        <EntryList>
          <Entry
            main
            sign={<Clock className="icon icon-20" />}
            title="Morning briefing"
            mark={<Badge icon={Check}>Default</Badge>}
            tools={
              <>
                <IconButton icon={Play} label="Run Now" />
                <IconButton icon={Trash2} danger label="Delete" />
                {toggle}
              </>
            }
            onOpen={() => setEditing(true)}
          >
            <p className="entry-line">
              <Timer className="icon" />
              Daily at 9am
            </p>
          </Entry>
          <Entry
            sign="📦"
            title="Parcel tracking"
            mark={<StatusDot tone="success" label="Connected" />}
            tools={<IconButton icon={Pencil} label="Edit" />}
          >
            <p className="entry-line">
              <span>Ollama</span>
              <span>Local</span>
              <span>qwen3:latest</span>
            </p>
          </Entry>
          <Entry
            paused
            sign={<Clock className="icon icon-20" />}
            title="Supplier digest"
            mark={<StatusDot label="Paused" />}
            tools={toggle}
            below={<Input aria-label="Name" defaultValue="What can be changed in its place" />}
          />
        </EntryList>
        <EmptyState icon={Inbox} text="No token usage history" />
        <Facts
          facts={[
            ['Version:', 'CN-P-V1.3'],
            ['Release Notes:', 'Meetings open faster, and a recording goes on without the camera.'],
          ]}
        />
      </Group>

      <Group title="Choices with symbols or second lines">
        <Choices label="Schedule" value={schedule} options={schedules} onChange={setSchedule} />
        <Choices label="Delivery" value={delivery} options={deliveries} onChange={setDelivery} />
      </Group>

      <Group title="Composer">
        <Composer
          aria-label="Message"
          placeholder="Ask anything; optionally reference meetings or files"
          value={draft}
          onChange={event => setDraft(event.target.value)}
          onSend={() => setDraft('')}
          tools={
            <>
              <Chip icon={AudioLines} active>
                References · 2 meetings
              </Chip>
              <Chip icon={Paperclip}>Files</Chip>
            </>
          }
          action={
            draft.trim() ? (
              <RoundButton next icon={ArrowUp} label="Send" onClick={() => setDraft('')} />
            ) : (
              <RoundButton icon={Square} label="Stop generating" />
            )
          }
        />
      </Group>

      {installing && (
        <SideSheet
          title="Install Skill"
          description="Search for skills, or type a name."
          head={<SearchInput label="Search skills…" value={search} onChange={setSearch} />}
          onClose={() => setInstalling(false)}
        >
          <p>It scrolls here.</p>
        </SideSheet>
      )}
      {editing && (
        <FormDialog
          title="Create Task"
          description="Schedule an automated AI task."
          onSubmit={() => setEditing(false)}
          onClose={() => setEditing(false)}
          buttons={
            <>
              <DialogButton variant="secondary" onClick={() => setEditing(false)}>
                Cancel
              </DialogButton>
              <DialogButton type="submit" icon={Check}>
                Create Task
              </DialogButton>
            </>
          }
        >
          <Field inMargin label="Task name">
            <Input placeholder="e.g., Morning briefing" />
          </Field>
          <Field inMargin label="Message / Prompt">
            <TextArea rows={3} placeholder="What should the AI do?" />
          </Field>
          <Field inMargin label="Schedule">
            <Choices label="Schedule" value={schedule} options={schedules} onChange={setSchedule} />
          </Field>
          <Field
            inMargin
            label="API Key"
            error="Invalid API Key"
            hint="Your API key is stored locally."
            aside={<ExternalLink href="https://kelvane.example">Get API Key</ExternalLink>}
          >
            <PasswordInput defaultValue="0000000000" />
          </Field>
          <Field inMargin label="Source">
            <div className="field-line">
              <Input code readOnly value="~/.openclaw/skills/parcel-tracking" />
              <Button variant="secondary">Copy</Button>
            </div>
          </Field>
          <FormRow title="Fallback Settings" open={!folded} onToggle={() => setFolded(!folded)}>
            <Field label="Same-Provider Fallback IDs">
              <TextArea code rows={2} />
            </Field>
          </FormRow>
          <Field inMargin label="Enable immediately">
            <div className="form-line">
              Start running this task after creation
              <Switch checked={on} onChange={setOn} />
            </div>
          </Field>
        </FormDialog>
      )}
    </>
  )
}
