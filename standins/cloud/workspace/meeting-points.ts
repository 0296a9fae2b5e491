import { coldStore } from '../sample-meetings/cold-store'
import { customerCall } from '../sample-meetings/customer-call'
import { quarterlyGoals } from '../sample-meetings/quarterly-goals'
import { rotterdamPilot } from '../sample-meetings/rotterdam-pilot'
import type { SampleMeeting, SpokenLine, Texts } from '../sample-meetings/sample-meeting'
import { stockCheck } from '../sample-meetings/stock-check'

/** The kinds of notes that somebody who listened would take. */
export type PointKind =
  /** What the meeting was about, in a word or two. */
  | 'topic'
  | 'headline'
  | 'done'
  | 'decision'
  | 'risk'
  /** "What; who; by when". */
  | 'task'
  | 'next'
  | 'open'
  /** What management is needed for. */
  | 'need'
  /** "What; now; goal". */
  | 'figure'

interface MeetingPoint {
  kind: PointKind
  text: Texts
  /** The point's place among the meeting's notes; what matters most comes first. */
  rank: number
}

/** The words by which a line is found again, also in a meeting that an earlier cloud has saved. */
const wordsOf = ({ text }: SpokenLine): string => text.en ?? ''

/**
 * Reads "kind line: English | Chinese". A point belongs to the words of that line, so a new meeting in which the same
 * words are said has the point, too.
 */
function pointsOf({ name, lines }: SampleMeeting, notes: string): [words: string, MeetingPoint][] {
  return notes
    .trim()
    .split('\n')
    .map((note, rank) => {
      const [, kind, line, en = '', zh = ''] = /^(\w+) (\d+): (.+?) \| (.+)$/.exec(note) ?? []
      const said = lines[Number(line) - 1]
      if (!said) throw new Error(`${name} has no line for "${note}"`)
      return [wordsOf(said), { kind: kind as PointKind, text: { en, zh }, rank }]
    })
}

const all = [
  ...pointsOf(
    rotterdamPilot,
    `
topic 1: Rotterdam pilot | 鹿特丹试点
headline 8: The start of the Rotterdam pilot moves from 22 April to **5 May**, so that the night shift can be trained before the first delivery. | 鹿特丹试点从 4 月 22 日推迟到 **5 月 5 日**开始，以便夜班在首次送货前完成培训。
headline 3: Waiting longer isn't possible: from the middle of May the dairy season leaves no room for changes at the docks. | 不能再往后拖：五月中旬起是乳制品旺季，月台无法再做改动。
done 6: Two people from returns are found for the week in which dock 4 stays on paper. | 4 号月台使用纸质单据的那一周，已从退货组落实两名人手。
done 18: It is settled how the pilot is measured: two numbers, every morning, on the board next to the coffee machine. | 试点的衡量方式已确定：每天早上在咖啡机旁的白板上写两个数字。
decision 8: The pilot starts on 5 May. If the label printer isn't confirmed by Thursday, the date is discussed again. | 试点于 5 月 5 日开始。如果周四前标签打印机仍未确认，重新讨论日期。
decision 5: Dock 4 stays on paper until Friday, 9 May, in case the scanners let us down. | 4 号月台在 5 月 9 日（周五）前继续使用纸质单据，以防扫描枪出问题。
decision 13: On the first three evenings somebody who knows both routines stands at the gate. | 前三个晚上，门口安排一名两套流程都熟悉的人。
risk 2: The night shift hasn't seen the scanners yet, and nobody learns a new dock routine in an afternoon. | 夜班还没见过扫描枪，没有人能用一个下午学会新的月台流程。
risk 7: The supplier still hasn't confirmed the printer's firmware for the small labels. | 供应商仍未确认小标签所需的打印机固件。
risk 12: On the first evening both dock routines run side by side, and drivers arrive in the middle of it. | 第一个晚上两套月台流程同时运行，司机会在切换途中到达。
task 7: Call the printer supplier about the firmware for the small labels; Speaker 3; today | 就小标签的固件致电打印机供应商；发言人 3；今天
task 5: Have a trainer on site; Speaker 2; 28 April | 安排驻场培训师；发言人 2；4 月 28 日
task 11: Book the electrician for the charging rack's own socket; Speaker 4; 30 April | 预约电工，为充电架装单独的插座；发言人 4；4 月 30 日
task 15: Ask Jonas whether he stands at the gate on the first evenings; Speaker 2; before the start | 询问约纳斯前几个晚上能否守在门口；发言人 2；开始之前
task 20: Tell the customer about the new date; Speaker 1; this afternoon | 把新日期告诉客户；发言人 1；今天下午
next 5: The training begins on 28 April with a trainer on site. | 4 月 28 日培训师到场，培训开始。
next 11: The electrician connects the charging rack on 30 April. | 4 月 30 日电工为充电架接电。
open 7: Does the printer manage the small labels? The answer decides about the date on Thursday. | 打印机能否打印小标签？周四将据此决定日期。
need 8: A quick decision on Thursday, should the printer's firmware still be unconfirmed. | 如果打印机固件仍未确认，周四需要尽快拍板。
figure 16: Minutes from gate to dock; 19; below 15 | 从大门到月台的分钟数；19；低于 15
figure 17: Pallets at the wrong dock, per week; 11; fewer | 每周送错月台的托盘；11；更少`,
  ),
  ...pointsOf(
    coldStore,
    `
topic 1: Cold store 3 | 三号冷库
headline 2: Cold store 3 was too warm twice on Thursday night, about twenty minutes each time and minus twelve degrees at worst. | 三号冷库上周四夜里两次超温，每次约二十分钟，最高到零下十二度。
headline 17: It is rebuilt from **1 to 4 May**, over the holiday, when hardly any goods come in. | 改造定在 **5 月 1 日至 4 日**，正值假期，进货最少。
done 9: Six boxes of the goods in the store were checked. All were cold enough and can go out as usual. | 抽查了库内六箱货物，中心温度全部合格，可以正常出库。
decision 17: Cold store 3 closes from 1 to 4 May for a new door seal and two new fans. | 三号冷库 5 月 1 日至 4 日停库，更换门封条和两台风机。
decision 5: The alarm's SIM card is paid automatically from now on and gets a second number. | 报警手机卡改为自动扣款，并增加备用号码。
decision 10: Qingli Foods gets the temperature records before they have to ask. | 主动把抽查记录发给青鲤食品，不等客户来问。
risk 4: The alarm message wasn't sent because the SIM card had run out of credit. Nobody noticed before the morning. | 报警短信因手机卡欠费没有发出，到早上交班才发现。
risk 13: The supplier says three days, but cooling the store down takes another night. | 供应商说三天，但降温还需要一个晚上。
risk 15: Fitters charge thirty per cent more over the holiday. Renting another store would cost more still. | 假期施工价格高三成，不过仍比租用外面的冷库便宜。
task 7: Set up automatic payment and a second number for the alarm; Speaker 2; today | 为报警号码办理自动扣款和备用号码；发言人 2；今天
task 11: Send Qingli Foods the temperature records; Speaker 4; this afternoon | 把抽查记录发给青鲤食品；发言人 4；今天下午
task 18: Change the racks in store 1 for the goods from store 3; Speaker 4; Friday morning | 调整一号库货架，接收三号库的货物；发言人 4；周五上午
next 20: Progress of the preparations is checked next Monday. | 下周一检查准备进度。
next 19: The racks in store 1 are changed on Friday morning; the forklift is booked. | 周五上午调整一号库货架，叉车已预留。
open 18: Do all goods fit into store 1 once its racks are changed? | 货架调整后，一号库能否放下全部货物？
need 15: Approval of the holiday rate for the fitters. | 批准假期施工的加价。
figure 2: Times too warm last week; 2; none | 上周超温次数；2；0`,
  ),
  ...pointsOf(
    quarterlyGoals,
    `
topic 1: Quarterly goals | 季度目标
headline 1: Logistics has three goals this quarter: fewer empty kilometres, fewer damaged pallets, and a roster that people can read. | 物流部门本季度有三个目标：减少空驶里程、减少托盘破损、一份看得懂的排班表。
headline 13: Everything else waits. Last time there were eleven goals, and two were reached. | 其他事项全部推后：上次定了十一个目标，只完成两个。
done 2: Each goal has somebody who looks after it. | 每个目标都有人负责。
decision 2: Damaged pallets are taken on first at the two docks where most of the damage happens. | 托盘破损先从问题最多的两个月台着手。
decision 7: The roster is printed larger and without codes. Payroll gets a list of its own. | 排班表放大打印、去掉代码，工资部门另有一份。
decision 13: Whoever asks for more than the three goals is sent to Speaker 1. | 有人要求更多时，由发言人 1 出面。
risk 4: Sharing return loads needs a contract with Orrin Freight, and legal hasn't read one yet. | 共享回程货需要与奥林货运签合同，法务尚未审阅。
risk 6: Payroll still needs the codes that disappear from the roster. | 工资部门仍然需要排班表上即将去掉的代码。
task 3: Ask Orrin Freight about sharing return loads; Speaker 3; this quarter | 向奥林货运询问共享回程货；发言人 3；本季度
task 11: Export the tour data since January; Ada; Wednesday | 导出一月以来的线路数据；艾达；周三
task 5: Print a roster that people can read; Speaker 4; this quarter | 打印一份看得懂的排班表；发言人 4；本季度
next 11: With the tour data, the empty kilometres since January are counted. | 拿到线路数据后，统计一月以来的空驶里程。
open 10: How many kilometres are driven empty today? Nobody knows before the tour data is there. | 目前空驶多少公里？线路数据出来之前没人知道。
need 4: Legal's opinion on a contract with Orrin Freight. | 请法务就与奥林货运的合同给出意见。
figure 9: People who call about the roster on Sunday evening; 7; none | 星期天晚上来电询问排班的人数；7；0`,
  ),
  ...pointsOf(
    customerCall,
    `
topic 1: Brackwater Dairy | 布拉克沃特乳品
headline 10: Brackwater Dairy stays with us for the summer and needs two more trucks a week from June. | 布拉克沃特乳品夏天继续合作，六月起每周需要多加两辆车。
headline 2: The customer complained that the last three deliveries came late and that nobody had called. | 客户投诉最近三次送货迟到，而且没有人打电话。
done 9: The three late deliveries were taken off the invoice. | 三次迟到的送货已不计入账单。
decision 5: From now on the dairy gets a message with the time of arrival as soon as a truck leaves. | 今后卡车一出发，乳品厂就会收到带到达时间的短信。
decision 7: A second message follows whenever the arrival moves by more than fifteen minutes. | 到达时间变化超过十五分钟时，再发一条短信。
risk 3: The night desk changed in March, and the new colleague didn't know the rule about calls. Other customers may wait without a call too. | 夜班调度三月换了人，新同事不知道要打电话。其他客户也可能遇到同样的情况。
task 8: Send the messages to the dairy's phone; Speaker 3; tomorrow | 把短信发到乳品厂的电话；发言人 3；明天
task 11: Offer for two more trucks a week; Speaker 3; Friday | 每周增加两辆车的报价；发言人 3；周五
next 11: The dairy gets an offer for the summer by Friday. | 周五之前向乳品厂提交夏季报价。
open 10: Which two trucks are free every week from June on? | 六月起每周哪两辆车有空？
need 10: Two trucks more a week from June. | 六月起每周增加两辆车。
figure 1: Deliveries in a row that came late; 3; none | 连续迟到的送货次数；3；0`,
  ),
  ...pointsOf(
    stockCheck,
    `
topic 1: Stock check | 库存盘点
headline 5159: All shelves in halls 1 to 4 were counted and compared with the books, in three hours. | 用三个小时清点了一至四号库的全部货架，并与账目核对。
headline 24: About one shelf in nine holds less than it should, never by more than three. | 大约九分之一的货架少货，每处最多少三件。
done 5159: The count is complete. | 盘点已全部完成。
decision 66: Shelves that are labelled wrong get a new sign. | 标签贴错的货架换新标签。
risk 28: Packaging is ordered far too early every year and fills the shelves. | 包装材料每年都订得太早，占用货架。
risk 105: Some of the goods on the shelves are torn and can't be used. | 部分货物破损，无法使用。
task 24: Correct the books where pieces are missing; Speaker 3; Monday | 更正缺货货架的账目；发言人 3；周一
task 66: Print new signs for the shelves that are labelled wrong; Speaker 1; this week | 为贴错标签的货架打印新标签；发言人 1；本周
next 24: The books are corrected by Monday. | 周一前更正账目。
open 9: Where is the ladder of hall 1? | 一号库的梯子在哪里？
need 28: A later date for the yearly order of packaging. | 推迟每年订购包装材料的时间。
figure 24: Shelves that hold less than the books say; 1 in 9; none | 少于账面数量的货架；九分之一；0`,
  ),
]

const pointsByWords = new Map<string, MeetingPoint[]>()
for (const [words, point] of all) pointsByWords.set(words, [...(pointsByWords.get(words) ?? []), point])

export const pointsOfLine = (line: SpokenLine): MeetingPoint[] => pointsByWords.get(wordsOf(line)) ?? []
