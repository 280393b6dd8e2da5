import type { people } from './people'

type Name = (typeof people)[number][0]

export interface DemoItem {
  title: string
  who?: Name
  done?: boolean
  /** days from today */
  due?: number
  text?: string
}

export interface DemoProject {
  title: string
  team: string
  /** the owner, the leader, the others */
  people: Name[]
  cover?: string
  text: string
  /** first and last day, counted from today */
  days?: [number, number]
  /** what comes each week instead, from 1 for Monday on, and its hours */
  weekly?: [weekday: number, from: number, to: number]
  finished?: boolean
  conference?: boolean
  /** the workspace may look in, and join */
  open?: boolean
  topped?: Name[]
  /** people outside the team who were invited by phone number */
  guests?: Record<string, string>
  tasks?: Record<string, DemoItem[]>
  checks?: Record<string, DemoItem[]>
  /** spans of time: the day from today, and the hours */
  spans?: Record<string, [day: number, from: number, to: number]>
  result?: string
  /** a cover picture by file name */
  files?: Record<string, string>
  /** kept as it was when it ended */
  snapshot?: boolean
}

export const projects: DemoProject[] = [
  {
    title: '秋季新品发布会',
    team: '山岚设计',
    people: ['周敏', '李晓明', '王雨桐', '陈思远', '林可欣', '赵一帆', '孙浩然', '何佳怡'],
    cover: 'rocket',
    text: '面向媒体与核心客户发布便携咖啡机系列。现场 120 人，同步直播；流程与分工以本页为准。',
    days: [-12, 18],
    topped: ['周敏'],
    files: { '主视觉.svg': 'rocket', '体验区示意.svg': 'tools' },
    guests: { '13700000021': '场地经理 刘畅' },
    tasks: {
      筹备分工: [
        { title: '确定场地并签署租赁合同', who: '李晓明', done: true, due: -6, text: '大厅主舞台，含前一晚进场。' },
        { title: '舞台、灯光与直播方案评审，确认供应商报价和进场时间', who: '王雨桐', due: 2 },
        { title: '邀请函设计与寄送', who: '陈思远', due: -1, text: '先寄媒体，再寄客户。' },
        { title: '媒体与嘉宾名单', who: '林可欣', due: 0 },
        { title: '现场动线与签到流程彩排', who: '周敏', due: 16 },
        { title: '产品体验区搭建', who: '赵一帆', due: 17, text: '六个体验台，每台两位同事。' },
      ],
    },
    spans: { 现场彩排: [16, 13, 17] },
    checks: {
      前一天检查: [
        { title: '桌卡、胸牌与签到表打印', done: true },
        { title: '备用话筒电池 20 节', done: true },
        { title: '直播间测试：上行带宽不低于 50 Mbps，备用线路能在一分钟内切换' },
        { title: '嘉宾接送车辆与司机电话' },
      ],
    },
  },
  {
    title: '城南门店翻新',
    team: '山岚设计',
    people: ['李晓明', '赵一帆', '周敏', '孙浩然'],
    cover: 'store',
    text: '门店停业两周，完成外立面、吧台和收银区改造。施工时间为每天 9:00 至 18:00，噪声大的工序安排在周末。',
    days: [-5, 9],
    topped: ['周敏'],
    tasks: {
      施工安排: [
        { title: '外立面与招牌拆除', who: '赵一帆', done: true, due: -3 },
        { title: '水电改造验收', who: '孙浩然', due: 1, text: '吧台新增两路 16 A 插座。' },
        { title: '吧台木作安装', who: '赵一帆', due: 4 },
        { title: '复业海报和会员短信', who: '周敏', due: 6 },
      ],
    },
    checks: { 复业前: [{ title: '消防通道无遮挡' }, { title: '收银系统联网测试' }, { title: '深度保洁' }] },
  },
  {
    title: '客户服务手册 2.0',
    team: '客户成功部',
    people: ['周敏', '何佳怡', '李晓明', '王雨桐'],
    text: '把常见问题、退换流程和升级规则写成一本新同事当天就能用的手册。每章先写结论，再给例子。',
    days: [-20, 12],
    tasks: {
      章节: [
        { title: '退换货流程', who: '何佳怡', done: true, due: -8 },
        { title: '收集近半年的客户问题', who: '周敏', done: true, due: -12 },
        { title: '请两位新同事试读', who: '周敏' },
        { title: '投诉升级：谁在多久内回复', who: '周敏', due: 3 },
        { title: '电话与在线话术各 20 条', who: '何佳怡', due: 7 },
        { title: '版式与插图', who: '王雨桐', due: 10 },
      ],
    },
    result: '第一版目录已通过，共六章。退换货流程比旧版少三步。',
  },
  {
    title: '年度供应商评审',
    team: '采购与供应',
    people: ['陈思远', '赵一帆', '周敏', '孙浩然'],
    cover: 'clipboard',
    text: '按交期、质量、价格和配合度给 18 家供应商打分。低于 70 分的约谈，连续两年低于 70 分的更换。',
    days: [-3, 21],
    tasks: {
      评审步骤: [
        { title: '导出全年到货与退货记录', who: '赵一帆', done: true, due: -1 },
        { title: '各部门打分', who: '孙浩然', due: 5 },
        { title: '约谈名单与改进要求', who: '陈思远', due: 14 },
      ],
    },
  },
  {
    title: '官网与小程序改版',
    team: '山岚设计',
    people: ['王雨桐', '林可欣', '周敏', '李晓明', '孙浩然'],
    open: true,
    cover: 'globe',
    text: '首页首屏三秒内打开，案例可以按行业筛选。小程序与官网共用一套内容，编辑一次，两边更新。',
    days: [-28, 30],
    tasks: {
      设计: [
        { title: '首页与案例页线框图', who: '王雨桐', done: true, due: -14 },
        { title: '移动端视觉稿', who: '林可欣', due: 2 },
      ],
      开发: [
        { title: '案例筛选接口', who: '孙浩然', due: 8 },
        { title: '旧链接跳转对照表', who: '李晓明', due: 15, text: '约 240 条，先处理访问量最高的 50 条。' },
      ],
    },
  },
  {
    title: '仓库盘点与条码更换',
    team: '采购与供应',
    people: ['赵一帆', '孙浩然', '陈思远', '周敏'],
    text: '全部货位换成新条码，盘点与换码同时进行。盘点当天停止出库，紧急订单由孙浩然单独处理。',
    days: [3, 5],
    tasks: {
      分区: [
        { title: 'A 区：成品', who: '赵一帆', due: 3 },
        { title: 'B 区：包材', who: '孙浩然', due: 4 },
        { title: '差异复核并调整账面', who: '陈思远', due: 5 },
      ],
    },
  },
  {
    title: '校园招聘：设计与工程岗位',
    team: '人力资源',
    people: ['林可欣', '何佳怡', '周敏'],
    cover: 'school',
    text: '三所学校，设计岗 4 人、工程岗 3 人。作品集初筛由设计组完成，面试反馈当天写入。',
    days: [-10, 25],
    tasks: {
      进度: [
        { title: '宣讲会场地与时间', who: '何佳怡', done: true, due: -4 },
        { title: '作品集初筛', who: '周敏', due: 0, text: '共 86 份，每份两人评分。' },
        { title: '第一轮面试', who: '林可欣', due: 11 },
      ],
    },
  },
  {
    title: '2027 年度预算',
    team: '山岚设计',
    people: ['周敏', '陈思远', '李晓明'],
    cover: 'coin',
    text: '各部门先报固定支出，再报新增项目。新增项目写明目的、金额和可以推迟到哪个季度。',
    days: [-2, 16],
    tasks: {
      部门预算: [
        { title: '设计部', who: '李晓明', due: 4 },
        { title: '采购与仓储', who: '陈思远', due: 4 },
        { title: '汇总并准备评审材料', who: '周敏', due: 9 },
      ],
    },
  },
  {
    title: '老客户回访计划',
    team: '客户成功部',
    people: ['李晓明', '何佳怡', '周敏'],
    cover: 'people',
    text: '每周回访 10 家合作满一年的客户，只问三个问题：用得怎样、哪里不顺、下一步想做什么。',
    days: [-40, 20],
    tasks: {
      本月: [
        { title: '整理客户名单与负责人', who: '何佳怡', done: true },
        { title: '第二周回访记录', due: 2 },
      ],
    },
  },
  {
    title: '办公室绿植与会议室改造',
    team: '山岚设计',
    people: ['何佳怡', '赵一帆', '周敏'],
    cover: 'tools',
    text: '小会议室加隔音板，大会议室更换投影。绿植由行政每周三统一浇水。',
    tasks: {
      采购: [
        { title: '隔音板样品比较', who: '赵一帆', due: 6 },
        { title: '投影仪试用', who: '何佳怡', due: 8 },
      ],
    },
  },
  {
    title: '品牌字体与图标规范',
    team: '山岚设计',
    people: ['王雨桐', '周敏', '林可欣'],
    cover: 'idea',
    text: '统一对外材料的字体、字号和图标线宽，附可直接套用的演示文稿模板。',
    days: [-30, 24],
    tasks: {
      内容: [
        { title: '图标线宽与圆角', who: '林可欣', due: 9 },
        { title: '演示文稿模板', who: '王雨桐', due: 13 },
      ],
    },
  },
  {
    title: '春季新品复盘',
    team: '山岚设计',
    people: ['周敏', '李晓明', '王雨桐', '陈思远'],
    cover: 'chart',
    text: '销量、退货原因和渠道表现的完整复盘，供秋季新品参考。',
    days: [-90, -60],
    finished: true,
    snapshot: true,
    tasks: {
      数据: [
        { title: '渠道销量对比', who: '陈思远', done: true },
        { title: '退货原因分类', who: '王雨桐', done: true },
      ],
    },
    result: '线上销量超过计划 12%；退货的一半来自杯盖漏水，秋季款已改密封圈。',
  },
  {
    title: '中秋客户礼盒',
    team: '客户成功部',
    people: ['周敏', '何佳怡'],
    cover: 'gift',
    text: '为 60 家重点客户准备礼盒，附手写卡片。',
    days: [-120, -95],
    finished: true,
  },
  {
    title: '每周设计评审会',
    team: '山岚设计',
    people: ['王雨桐', '周敏', '林可欣', '李晓明'],
    text: '每周四下午两点。每个议题十五分钟，提前一天把稿子放进来。',
    weekly: [4, 14, 15.5],
    conference: true,
  },
  {
    title: '季度经营会',
    team: '山岚设计',
    people: ['周敏', '李晓明', '陈思远', '王雨桐', '林可欣'],
    text: '回顾本季目标，确定下季三件最重要的事。',
    days: [6, 6],
    conference: true,
  },
  {
    title: '供应商沟通会',
    team: '采购与供应',
    people: ['陈思远', '赵一帆'],
    text: '确认明年的交货周期与包装要求，带上今年的退货记录。',
    days: [3, 3],
    conference: true,
  },
  {
    title: '门店设计走查会',
    team: '山岚设计',
    people: ['李晓明', '赵一帆', '周敏'],
    text: '在现场对照图纸走一遍，问题当场拍照。',
    days: [4, 4],
    conference: true,
  },
  {
    title: '发布会启动会',
    team: '山岚设计',
    people: ['周敏', '李晓明', '王雨桐', '陈思远'],
    text: '定目标、预算和分工。',
    days: [-40, -40],
    conference: true,
    finished: true,
  },
]
