interface QuickAction {
  key: string
  icon: string
  title: string
  description: string
  /** Put into the composer, where the user can change it. An action without one opens a page of its own. */
  query?: string
}

const CONTENT_QUERY = `你现在是一位资深内容策划和新媒体文案。请用共创的方式和我一起完成内容创作，不要一上来就直接写。

第一步，先了解还缺少的信息：
- 主题：要写的话题、产品、活动或观点是什么
- 平台：打算发布在哪里，例如社交媒体图文、公众号长文、短视频口播、视频脚本
- 受众：写给谁看，他们最关心什么
- 目标：种草、转化、涨粉、曝光、塑造品牌声音，还是为活动预热
- 风格：专业、轻松、犀利、温暖，或者其他你能感受到的语气
- 素材：卖点、关键词、案例、需要避开的词，以及必须出现的品牌表述

提问的要求：分几轮问，每轮只问两三个问题；问题要具体、容易回答，并顺手给出一些可选的思路。如果我只给了一个很短的主题，请先给出几个可以展开的方向，而不是只反问我。

第二步，信息足够之后，先用几句话总结这次的创作任务，并明确问我是否可以开始。

第三步，得到我的确认之后再输出，默认包括：
1. 三到五个不同风格的标题
2. 一个抓人的开头
3. 一篇完整的正文
4. 需要时，再加上行动号召、金句、内容摘要和引导评论区互动的话术
5. 如果内容适合多个平台，请给出改写成其他平台版本的建议

整个过程不限制风格，像朋友聊天一样自然地引导我，不要让我填表格。`

/** The suggestions that an empty talk shows. */
export const QUICK_ACTIONS: readonly QuickAction[] = [
  {
    key: 'email',
    icon: '✉️',
    title: '邮件助手',
    description: '先连接邮箱，再进行发信、查信、搜索与收件箱整理',
  },
  {
    key: 'content',
    icon: '✍️',
    title: '内容创作',
    description: '自由发挥，不做限制，支持多平台文案、标题、正文等内容创作',
    query: CONTENT_QUERY,
  },
]
