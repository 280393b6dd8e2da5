-- The records of a team as of version 5.0.12. What people have in their data folders stays as it is: add no column here.

CREATE TABLE answeredCalls (
    userId TEXT NOT NULL, id TEXT NOT NULL, answer TEXT, at INTEGER NOT NULL, PRIMARY KEY (userId, id)
  ) WITHOUT ROWID;
CREATE TABLE users (
    idCode TEXT PRIMARY KEY, phone TEXT UNIQUE, email TEXT UNIQUE, name TEXT NOT NULL, avatar TEXT NOT NULL DEFAULT '',
    remark TEXT NOT NULL DEFAULT '', password TEXT, imId TEXT NOT NULL, registered INTEGER NOT NULL DEFAULT 1,
    changedAt INTEGER NOT NULL DEFAULT 0
  ) WITHOUT ROWID;
CREATE TABLE sessions (
    token TEXT PRIMARY KEY, deviceId TEXT NOT NULL, userId TEXT, imPassword TEXT, ended INTEGER NOT NULL DEFAULT 0,
    opener TEXT, until INTEGER, changedAt INTEGER NOT NULL
  ) WITHOUT ROWID;
CREATE TABLE knownDevices (
    userId TEXT NOT NULL, deviceId TEXT NOT NULL, PRIMARY KEY (userId, deviceId)
  ) WITHOUT ROWID;
CREATE TABLE filePlaces (file TEXT, holder TEXT, PRIMARY KEY (file, holder)) WITHOUT ROWID;
CREATE TABLE filesLeft (one INTEGER PRIMARY KEY);
CREATE TABLE teams (
    idCode TEXT PRIMARY KEY, name TEXT NOT NULL, logo TEXT NOT NULL DEFAULT '', brief TEXT NOT NULL DEFAULT '',
    creator TEXT NOT NULL, createTime INTEGER NOT NULL
  , company INTEGER NOT NULL DEFAULT 0, provider INTEGER NOT NULL DEFAULT 0, knowledge TEXT NOT NULL DEFAULT '') WITHOUT ROWID;
CREATE TABLE teamMembers (
    idCode TEXT NOT NULL UNIQUE, team TEXT NOT NULL, user TEXT NOT NULL, leader INTEGER NOT NULL DEFAULT 0,
    left INTEGER NOT NULL DEFAULT 0, changedAt INTEGER NOT NULL, PRIMARY KEY (team, user)
  ) WITHOUT ROWID;
CREATE TABLE teamInvitations (
    idCode TEXT PRIMARY KEY, team TEXT NOT NULL, user TEXT NOT NULL, remarkName TEXT NOT NULL DEFAULT '',
    state TEXT NOT NULL, changedAt INTEGER NOT NULL
  , inviter TEXT NOT NULL DEFAULT '') WITHOUT ROWID;
CREATE TABLE learners (
    team TEXT NOT NULL, user TEXT NOT NULL, idCode TEXT NOT NULL, level INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (team, user)
  ) WITHOUT ROWID;
CREATE TABLE events (
    idCode TEXT NOT NULL UNIQUE, purpose TEXT NOT NULL, title TEXT NOT NULL DEFAULT '', tenant TEXT NOT NULL,
    creator TEXT NOT NULL, root TEXT, parent TEXT, level INTEGER NOT NULL DEFAULT 0,
    finished INTEGER NOT NULL DEFAULT 0, public INTEGER NOT NULL DEFAULT 0, icon TEXT NOT NULL DEFAULT '',
    startTime TEXT, endTime TEXT, createTime INTEGER NOT NULL, changedAt INTEGER NOT NULL, changedBy TEXT NOT NULL,
    titleContent TEXT NOT NULL UNIQUE, more TEXT NOT NULL DEFAULT '{}'
  , repeatRule TEXT, stoppedRule TEXT, textAt INTEGER, textBy TEXT, needConfirm INTEGER NOT NULL DEFAULT 0);
CREATE TABLE eventMembers (
    idCode TEXT NOT NULL UNIQUE, event TEXT NOT NULL, user TEXT NOT NULL, owner INTEGER NOT NULL DEFAULT 0,
    executor INTEGER NOT NULL DEFAULT 0, observer INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (event, user)
  ) WITHOUT ROWID;
CREATE TABLE eventInvitations (
    idCode TEXT NOT NULL UNIQUE, event TEXT NOT NULL, user TEXT NOT NULL, remarkName TEXT NOT NULL DEFAULT '', inviter TEXT NOT NULL DEFAULT '',
    PRIMARY KEY (event, user)
  ) WITHOUT ROWID;
CREATE TABLE unsavedEvents (event TEXT NOT NULL PRIMARY KEY) WITHOUT ROWID;
CREATE TABLE eventsTopped (
    user TEXT NOT NULL, event TEXT NOT NULL, changedAt INTEGER NOT NULL, PRIMARY KEY (user, event)
  ) WITHOUT ROWID;
CREATE TABLE contentLinks (
    idCode TEXT NOT NULL UNIQUE, event TEXT NOT NULL, kind TEXT NOT NULL, content TEXT NOT NULL UNIQUE,
    title TEXT NOT NULL DEFAULT '', position REAL NOT NULL, creator TEXT NOT NULL, createTime INTEGER NOT NULL,
    locked INTEGER NOT NULL DEFAULT 0, isPrivate INTEGER NOT NULL DEFAULT 0, whiteList TEXT NOT NULL DEFAULT '[]',
    subEvent TEXT, data TEXT NOT NULL DEFAULT '{}'
  );
CREATE TABLE listItems (
    idCode TEXT NOT NULL UNIQUE, list TEXT NOT NULL, kind TEXT NOT NULL, event TEXT, position REAL NOT NULL,
    newEditing INTEGER NOT NULL DEFAULT 0, title TEXT NOT NULL DEFAULT '', finished INTEGER NOT NULL DEFAULT 0,
    creator TEXT NOT NULL, createTime INTEGER NOT NULL, data TEXT NOT NULL DEFAULT '{}'
  );
CREATE TABLE comments (
    idCode TEXT NOT NULL UNIQUE, target TEXT NOT NULL, ref TEXT, creator TEXT NOT NULL, createTime INTEGER NOT NULL,
    isPrivate INTEGER NOT NULL DEFAULT 0, whiteList TEXT NOT NULL DEFAULT '[]', said INTEGER NOT NULL DEFAULT 0,
    data TEXT NOT NULL DEFAULT '{}'
  );
CREATE TABLE commentsRead (
    user TEXT NOT NULL, target TEXT NOT NULL, time INTEGER NOT NULL, PRIMARY KEY (user, target)
  ) WITHOUT ROWID;
CREATE TABLE contracts (
    content TEXT PRIMARY KEY, snapshot TEXT NOT NULL, event TEXT NOT NULL, creator TEXT NOT NULL,
    createTime INTEGER NOT NULL, sentTime INTEGER, confirmedTime INTEGER, revoking INTEGER NOT NULL DEFAULT 0,
    revokedTime INTEGER
  ) WITHOUT ROWID;
CREATE TABLE contractSigners (
    place INTEGER PRIMARY KEY AUTOINCREMENT, content TEXT NOT NULL, user TEXT NOT NULL, confirmedTime INTEGER,
    revokedTime INTEGER, UNIQUE (content, user)
  );
CREATE TABLE contractsPutAway (
    user TEXT NOT NULL, event TEXT NOT NULL, PRIMARY KEY (user, event)
  ) WITHOUT ROWID;
CREATE TABLE eventAcls (
    event TEXT NOT NULL, user TEXT NOT NULL, resource TEXT NOT NULL, PRIMARY KEY (event, user, resource)
  ) WITHOUT ROWID;
CREATE TABLE topics (
    idCode TEXT PRIMARY KEY, kind TEXT NOT NULL, title TEXT NOT NULL DEFAULT '', creator TEXT NOT NULL,
    createTime INTEGER NOT NULL, event TEXT UNIQUE, pair TEXT UNIQUE, muted INTEGER NOT NULL DEFAULT 0
  , parent TEXT, assists TEXT) WITHOUT ROWID;
CREATE TABLE topicMembers (
    topic TEXT NOT NULL, user TEXT NOT NULL, idCode TEXT NOT NULL, role INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (topic, user)
  ) WITHOUT ROWID;
CREATE TABLE topicMuted (topic TEXT NOT NULL, user TEXT NOT NULL, PRIMARY KEY (topic, user)) WITHOUT ROWID;
CREATE TABLE noticeContents (
    idCode TEXT PRIMARY KEY, owner TEXT NOT NULL, topic TEXT, data TEXT NOT NULL DEFAULT '{}'
  ) WITHOUT ROWID;
CREATE TABLE messages (
    idx INTEGER PRIMARY KEY AUTOINCREMENT, idCode TEXT NOT NULL UNIQUE, topic TEXT NOT NULL, creator TEXT NOT NULL,
    createTime INTEGER NOT NULL, content TEXT NOT NULL, state TEXT, preMessage TEXT,
    isPrivate INTEGER NOT NULL DEFAULT 0, sendTos TEXT NOT NULL DEFAULT '[]'
  , clientId TEXT, thing TEXT);
CREATE TABLE inboxes (
    topic TEXT NOT NULL, user TEXT NOT NULL, idCode TEXT NOT NULL, topped INTEGER NOT NULL DEFAULT 0,
    readTo INTEGER NOT NULL DEFAULT 0, hiddenTo INTEGER, PRIMARY KEY (topic, user)
  ) WITHOUT ROWID;
CREATE TABLE notices (
    idCode TEXT PRIMARY KEY, user TEXT NOT NULL, creator TEXT NOT NULL, createTime INTEGER NOT NULL,
    title TEXT NOT NULL, text TEXT NOT NULL DEFAULT '', relatedTos TEXT NOT NULL DEFAULT '[]',
    read INTEGER NOT NULL DEFAULT 0, later INTEGER NOT NULL DEFAULT 0, finished INTEGER NOT NULL DEFAULT 0
  , card TEXT NOT NULL DEFAULT '{}') WITHOUT ROWID;
CREATE TABLE templateInfos (
    idCode TEXT PRIMARY KEY, tenant TEXT NOT NULL, title TEXT NOT NULL, publishVersion TEXT NOT NULL,
    applyCount INTEGER NOT NULL DEFAULT 0
  , remark TEXT NOT NULL DEFAULT '', level INTEGER NOT NULL DEFAULT 0, state INTEGER NOT NULL DEFAULT 1, editingVersion TEXT NOT NULL DEFAULT '', creator TEXT NOT NULL DEFAULT '', createTime INTEGER NOT NULL DEFAULT 0, submitState INTEGER NOT NULL DEFAULT 0, publishTime INTEGER NOT NULL DEFAULT 0, templateGroup TEXT NOT NULL DEFAULT '', data TEXT NOT NULL DEFAULT '{"attachments":[]}') WITHOUT ROWID;
CREATE TABLE collectedMessages (
    collection TEXT NOT NULL, position INTEGER NOT NULL, content TEXT NOT NULL, creator TEXT NOT NULL,
    createTime INTEGER NOT NULL, PRIMARY KEY (collection, position)
  ) WITHOUT ROWID;
CREATE TABLE auxTags (
    place INTEGER PRIMARY KEY AUTOINCREMENT, idCode TEXT NOT NULL UNIQUE, user TEXT NOT NULL, title TEXT NOT NULL
  );
CREATE TABLE eventAuxTags (
    user TEXT NOT NULL, event TEXT NOT NULL, tag TEXT NOT NULL, PRIMARY KEY (user, event, tag)
  ) WITHOUT ROWID;
CREATE TABLE messageCardStates (
    card TEXT NOT NULL, user TEXT NOT NULL, selectedFunction TEXT NOT NULL, label TEXT NOT NULL, PRIMARY KEY (card, user)
  ) WITHOUT ROWID;
CREATE TABLE partners (
    idCode TEXT NOT NULL UNIQUE, user TEXT NOT NULL, partner TEXT NOT NULL, remarkName TEXT NOT NULL DEFAULT '',
    changedAt INTEGER NOT NULL, ended INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (user, partner)
  ) WITHOUT ROWID;
CREATE TABLE partnerRequests (
    idCode TEXT PRIMARY KEY, sender TEXT NOT NULL, receiver TEXT NOT NULL, remark TEXT NOT NULL DEFAULT '',
    state INTEGER NOT NULL, changedAt INTEGER NOT NULL
  , remarkName TEXT NOT NULL DEFAULT '') WITHOUT ROWID;
CREATE TABLE shares (
    idCode TEXT PRIMARY KEY, kind TEXT NOT NULL, sharer TEXT NOT NULL, target TEXT NOT NULL, poster TEXT NOT NULL,
    voided INTEGER NOT NULL DEFAULT 0
  , edited INTEGER NOT NULL DEFAULT 1) WITHOUT ROWID;
CREATE TABLE botChats (id TEXT PRIMARY KEY, userId TEXT NOT NULL, user TEXT NOT NULL) WITHOUT ROWID;
CREATE TABLE botMessages (
    id INTEGER PRIMARY KEY AUTOINCREMENT, conversation TEXT NOT NULL, chat TEXT NOT NULL, type TEXT NOT NULL,
    content TEXT NOT NULL
  );
CREATE TABLE aiRuns (
    idCode TEXT PRIMARY KEY, kind TEXT NOT NULL, user TEXT NOT NULL, object TEXT NOT NULL, data TEXT NOT NULL,
    UNIQUE (kind, user, object)
  ) WITHOUT ROWID;
CREATE TABLE eventTodos (user TEXT NOT NULL, event TEXT NOT NULL, done INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (user, event)) WITHOUT ROWID;
CREATE TABLE schedules (
    idCode TEXT PRIMARY KEY, user TEXT NOT NULL, event TEXT NOT NULL, link TEXT NOT NULL DEFAULT '', title TEXT NOT NULL,
    startTime TEXT, endTime TEXT, remind INTEGER NOT NULL DEFAULT 0, interval INTEGER NOT NULL DEFAULT 0,
    UNIQUE (user, event, link)
  ) WITHOUT ROWID;
CREATE TABLE eventReminders (
    user TEXT NOT NULL, event TEXT NOT NULL, interval INTEGER NOT NULL, PRIMARY KEY (user, event)
  ) WITHOUT ROWID;
CREATE TABLE memberDates (
    user TEXT NOT NULL, time TEXT NOT NULL, event TEXT NOT NULL, PRIMARY KEY (user, time, event)
  ) WITHOUT ROWID;
CREATE TABLE aiReports (
    idCode TEXT PRIMARY KEY, run TEXT NOT NULL, createTime INTEGER NOT NULL, resultMd TEXT NOT NULL
  ) WITHOUT ROWID;
CREATE TABLE remindedUntil (time INTEGER NOT NULL, next INTEGER, user TEXT NOT NULL DEFAULT '');
CREATE TABLE storedFiles (
    key TEXT PRIMARY KEY, idCode TEXT NOT NULL UNIQUE, uploader TEXT NOT NULL, filename TEXT NOT NULL,
    remark TEXT NOT NULL, content TEXT, size INTEGER
  , cached INTEGER NOT NULL DEFAULT 0, waitsSince INTEGER, publicName TEXT, keepOriginal INTEGER NOT NULL DEFAULT 0, address TEXT, locks INTEGER NOT NULL DEFAULT 0) WITHOUT ROWID;
CREATE TABLE attendanceGroups (
    team TEXT PRIMARY KEY, since TEXT NOT NULL, endsAt INTEGER NOT NULL, leaveTemplate TEXT
  , startsAt INTEGER NOT NULL DEFAULT 540) WITHOUT ROWID;
CREATE TABLE attendanceOffices (
    team TEXT NOT NULL, name TEXT NOT NULL, latitude REAL NOT NULL, longitude REAL NOT NULL, radius REAL NOT NULL,
    PRIMARY KEY (team, name)
  ) WITHOUT ROWID;
CREATE TABLE attendanceMembers (
    team TEXT NOT NULL, user TEXT NOT NULL, autoClock INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (team, user)
  ) WITHOUT ROWID;
CREATE TABLE attendanceRecords (
    idCode TEXT NOT NULL UNIQUE, team TEXT NOT NULL, user TEXT NOT NULL, day TEXT NOT NULL,
    clockInTime INTEGER, clockIn TEXT, clockOutTime INTEGER, clockOut TEXT, fixEvent TEXT,
    PRIMARY KEY (team, user, day)
  ) WITHOUT ROWID;
CREATE TABLE attendanceLeaves (
    team TEXT NOT NULL, user TEXT NOT NULL, startTime INTEGER NOT NULL, endTime INTEGER NOT NULL
  );
CREATE TABLE approvals (
    content TEXT PRIMARY KEY, snapshot TEXT NOT NULL, applicant TEXT NOT NULL, running INTEGER NOT NULL DEFAULT 0,
    remark TEXT NOT NULL DEFAULT '', sendTime INTEGER
  , sentForm TEXT NOT NULL DEFAULT '') WITHOUT ROWID;
CREATE TABLE approveNodes (
    idCode TEXT PRIMARY KEY, content TEXT NOT NULL, position INTEGER NOT NULL, user TEXT NOT NULL, passed INTEGER
  );
CREATE TABLE approveLogs (
    content TEXT NOT NULL, actionType INTEGER NOT NULL, user TEXT NOT NULL, remark TEXT NOT NULL, time INTEGER NOT NULL
  );
CREATE TABLE auditPeople (
    idCode TEXT NOT NULL UNIQUE, audit TEXT NOT NULL, user TEXT NOT NULL, audits INTEGER NOT NULL,
    doneTime INTEGER, PRIMARY KEY (audit, user)
  );
CREATE TABLE financeEntries (
    idCode TEXT PRIMARY KEY, content TEXT NOT NULL, creator TEXT NOT NULL, saved INTEGER NOT NULL DEFAULT 0,
    isPay INTEGER NOT NULL DEFAULT 1, value REAL NOT NULL DEFAULT 0, type TEXT, remark TEXT NOT NULL DEFAULT '',
    time INTEGER NOT NULL DEFAULT 0, data TEXT NOT NULL DEFAULT '{}'
  ) WITHOUT ROWID;
CREATE TABLE financeRefers (
    idCode TEXT PRIMARY KEY, content TEXT NOT NULL, referTo TEXT NOT NULL, sumMode INTEGER NOT NULL DEFAULT 0,
    exchange INTEGER NOT NULL DEFAULT 0, UNIQUE (content, referTo)
  ) WITHOUT ROWID;
CREATE TABLE budgetTypes (
    idCode TEXT PRIMARY KEY, tenant TEXT NOT NULL, isPay INTEGER NOT NULL, parent TEXT, name TEXT NOT NULL, price REAL,
    remark TEXT NOT NULL DEFAULT ''
  );
CREATE TABLE forms (
    idCode TEXT PRIMARY KEY, owner TEXT NOT NULL, title TEXT NOT NULL, creator TEXT NOT NULL,
    isDesigner INTEGER NOT NULL DEFAULT 0, isList INTEGER NOT NULL DEFAULT 0
  ) WITHOUT ROWID;
CREATE TABLE formFields (
    place INTEGER PRIMARY KEY AUTOINCREMENT, idCode TEXT NOT NULL UNIQUE, form TEXT NOT NULL, name TEXT NOT NULL,
    key TEXT NOT NULL, type TEXT NOT NULL, options TEXT NOT NULL DEFAULT '[]'
  );
CREATE TABLE scheduleAccepts (
    event TEXT NOT NULL, user TEXT NOT NULL, PRIMARY KEY (event, user)
  ) WITHOUT ROWID;
CREATE TABLE tagGroups (idCode TEXT PRIMARY KEY, owner TEXT NOT NULL, title TEXT NOT NULL) WITHOUT ROWID;
CREATE TABLE tags (
    place INTEGER PRIMARY KEY AUTOINCREMENT, idCode TEXT NOT NULL UNIQUE, tagGroup TEXT NOT NULL, title TEXT NOT NULL
  );
CREATE TABLE voteRecords (
    idCode TEXT PRIMARY KEY, vote TEXT NOT NULL, user TEXT NOT NULL, option TEXT, UNIQUE (vote, user)
  ) WITHOUT ROWID;
CREATE TABLE workloadReports (
    idCode TEXT PRIMARY KEY, workload TEXT NOT NULL, user TEXT NOT NULL, amount REAL NOT NULL, unit TEXT NOT NULL,
    createTime INTEGER NOT NULL
  );
CREATE TABLE workloadDone (
    workload TEXT PRIMARY KEY, currAmount REAL NOT NULL, progress REAL NOT NULL
  ) WITHOUT ROWID;
CREATE TABLE feedbacks (
    idCode TEXT NOT NULL UNIQUE, creator TEXT NOT NULL, createTime INTEGER NOT NULL, topic TEXT,
    title TEXT NOT NULL DEFAULT '', data TEXT NOT NULL DEFAULT '{}', sent INTEGER NOT NULL DEFAULT 0
  );
CREATE TABLE preEvents (
    idCode TEXT PRIMARY KEY, linkType TEXT NOT NULL, pre TEXT NOT NULL, post TEXT NOT NULL, UNIQUE (pre, post)
  ) WITHOUT ROWID;
CREATE TABLE templateGroups (idCode TEXT PRIMARY KEY, team TEXT NOT NULL, name TEXT NOT NULL);
CREATE TABLE companyApplications (
    idCode TEXT NOT NULL UNIQUE, company TEXT NOT NULL, user TEXT NOT NULL, registration TEXT NOT NULL DEFAULT '',
    isOpen INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (company, user)
  ) WITHOUT ROWID;
CREATE TABLE flowSteps (
    id INTEGER PRIMARY KEY AUTOINCREMENT, event TEXT NOT NULL, position INTEGER NOT NULL
  );
CREATE TABLE flowLogs (
    idCode TEXT PRIMARY KEY, step INTEGER NOT NULL, owner TEXT NOT NULL,
    viewed INTEGER NOT NULL DEFAULT 0, finished INTEGER NOT NULL DEFAULT 0
  );
CREATE INDEX answeredCalls_by_time ON answeredCalls (at);
CREATE INDEX users_by_mailbox ON users (email COLLATE NOCASE);
CREATE INDEX sessions_by_user ON sessions (userId);
CREATE INDEX sessions_by_opener ON sessions (opener);
CREATE INDEX teamMembers_by_user ON teamMembers (user);
CREATE INDEX teamInvitations_by_team ON teamInvitations (team, state);
CREATE INDEX events_by_parent ON events (parent);
CREATE INDEX events_by_root ON events (root);
CREATE INDEX events_latest ON events (purpose, finished, changedAt DESC);
CREATE INDEX events_changed ON events (changedAt DESC);
CREATE INDEX events_created ON events (createTime DESC);
CREATE INDEX eventMembers_by_user ON eventMembers (user, event);
CREATE INDEX contentLinks_by_event ON contentLinks (event, position);
CREATE INDEX contentLinks_by_subEvent ON contentLinks (subEvent);
CREATE INDEX listItems_by_list ON listItems (list, position);
CREATE INDEX listItems_by_event ON listItems (event);
CREATE INDEX events_with_files ON events (idCode, root) WHERE json_array_length(more, '$.attachments') > 0;
CREATE INDEX contentLinks_with_files ON contentLinks (event) WHERE json_array_length(data, '$.attachments') > 0;
CREATE INDEX listItems_with_files ON listItems (list) WHERE json_array_length(data, '$.attachments') > 0;
CREATE INDEX comments_by_target ON comments (target, createTime);
CREATE INDEX contracts_by_event ON contracts (event, createTime);
CREATE INDEX contractSigners_by_user ON contractSigners (user);
CREATE INDEX topicMembers_by_user ON topicMembers (user, topic);
CREATE VIEW topicPeople AS
    SELECT topic, user, idCode, role FROM topicMembers
    UNION ALL SELECT topics.idCode, eventMembers.user, eventMembers.idCode, eventMembers.owner * 2
      FROM eventMembers JOIN topics ON topics.event = eventMembers.event;
CREATE INDEX messages_by_topic ON messages (topic, idx);
CREATE INDEX notices_open ON notices (user, finished, createTime);
CREATE INDEX collectedMessages_by_content ON collectedMessages (content);
CREATE INDEX auxTags_by_user ON auxTags (user, place);
CREATE UNIQUE INDEX partnerRequests_open ON partnerRequests (sender, receiver) WHERE state = 0;
CREATE UNIQUE INDEX shares_valid ON shares (sharer, target) WHERE voided = 0;
CREATE INDEX botMessages_by_conversation ON botMessages (conversation, id);
CREATE INDEX schedules_by_event ON schedules (event);
CREATE INDEX aiReports_by_run ON aiReports (run, createTime);
CREATE INDEX attendanceLeaves_by_user ON attendanceLeaves (team, user);
CREATE INDEX approveNodes_by_content ON approveNodes (content, position);
CREATE INDEX approveLogs_by_content ON approveLogs (content);
CREATE INDEX financeEntries_by_content ON financeEntries (content, time);
CREATE INDEX budgetTypes_by_tenant ON budgetTypes (tenant);
CREATE INDEX formFields_by_form ON formFields (form, place);
CREATE INDEX tags_by_group ON tags (tagGroup, place);
CREATE INDEX workloadReports_by_workload ON workloadReports (workload);
CREATE INDEX preEvents_by_post ON preEvents (post);
CREATE INDEX flowSteps_by_event ON flowSteps (event);
CREATE INDEX flowLogs_by_step ON flowLogs (step);
CREATE INDEX events_snapshots ON events (json_extract(more, '$.source'))
  WHERE purpose = 'morvane.platform.event.snapshot.Snapshot';
CREATE TRIGGER comments_of_event AFTER DELETE ON events
    BEGIN DELETE FROM comments WHERE target = OLD.titleContent; END;
CREATE TRIGGER comments_of_content AFTER DELETE ON contentLinks
    BEGIN DELETE FROM comments WHERE target = OLD.content; END;
CREATE TRIGGER comments_of_item AFTER DELETE ON listItems
    BEGIN DELETE FROM comments WHERE target = OLD.idCode; END;
CREATE TRIGGER commentsRead_of_last AFTER DELETE ON comments
    WHEN NOT EXISTS (SELECT 1 FROM comments WHERE target = OLD.target)
    BEGIN DELETE FROM commentsRead WHERE target = OLD.target; END;
CREATE TRIGGER contracts_go AFTER DELETE ON contentLinks BEGIN
    DELETE FROM contracts WHERE content = OLD.content;
    DELETE FROM contractSigners WHERE content = OLD.content;
  END;
CREATE TRIGGER eventAcls_end AFTER DELETE ON eventMembers
    BEGIN DELETE FROM eventAcls WHERE event = old.event AND user = old.user; END;
CREATE TRIGGER noticeContents_add_files AFTER INSERT ON noticeContents WHEN instr(NEW.data, '"attachments":[{')
    BEGIN INSERT INTO filePlaces SELECT DISTINCT json_extract(node.value, '$.idCode') AS file, NEW.idCode
      FROM json_tree(NEW.data) AS node WHERE node.type = 'object' AND node.path LIKE '%.attachments' AND file IS NOT NULL
        AND NOT EXISTS (SELECT 1 FROM filePlaces AS known WHERE known.file = json_extract(node.value, '$.idCode')
          AND known.holder = NEW.idCode); END;
CREATE TRIGGER noticeContents_save_files AFTER UPDATE OF data ON noticeContents WHEN instr(NEW.data, '"attachments":[{')
    BEGIN INSERT INTO filePlaces SELECT DISTINCT json_extract(node.value, '$.idCode') AS file, NEW.idCode
      FROM json_tree(NEW.data) AS node WHERE node.type = 'object' AND node.path LIKE '%.attachments' AND file IS NOT NULL
        AND NOT EXISTS (SELECT 1 FROM filePlaces AS known WHERE known.file = json_extract(node.value, '$.idCode')
          AND known.holder = NEW.idCode); END;
CREATE TRIGGER noticeContents_leave_files AFTER DELETE ON noticeContents WHEN instr(OLD.data, '"attachments":[{')
    BEGIN INSERT INTO filesLeft SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM filesLeft); END;
CREATE TRIGGER noticeContents_lose_files AFTER UPDATE OF data ON noticeContents WHEN instr(OLD.data, '"attachments":[{') AND coalesce(json_array_length(OLD.data, '$.attachments'), 0) > coalesce(json_array_length(NEW.data, '$.attachments'), 0)
    BEGIN INSERT INTO filesLeft SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM filesLeft); END;
CREATE INDEX noticeContents_with_pictures ON noticeContents (idCode) WHERE instr(data, ';base64,');
CREATE TRIGGER eventAuxTags_go AFTER DELETE ON eventsTopped BEGIN
    DELETE FROM eventAuxTags WHERE user = OLD.user AND event = OLD.event;
  END;
CREATE INDEX events_to_do ON events (idCode) WHERE finished = 0 AND purpose IN ('kelbo.base.purpose.Task', 'kelbo.meeting.purpose.Meeting');
CREATE INDEX events_done ON events (idCode) WHERE finished = 1 AND purpose IN ('kelbo.base.purpose.Task', 'kelbo.meeting.purpose.Meeting');
CREATE INDEX events_running ON events (idCode) WHERE finished = 0 AND purpose = 'kelbo.base.purpose.Project';
CREATE INDEX events_led ON events (idCode) WHERE purpose IN ('kelbo.base.purpose.Project', 'kelbo.conference.purpose.Conference');
CREATE TRIGGER memberDates_begin AFTER INSERT ON eventMembers BEGIN
    INSERT INTO memberDates 
  SELECT user, startTime, event FROM (SELECT * FROM events JOIN (SELECT NEW.user AS user, NEW.event AS event) ON idCode = event) WHERE startTime IS NOT NULL
  UNION SELECT user, endTime, event FROM (SELECT * FROM events JOIN (SELECT NEW.user AS user, NEW.event AS event) ON idCode = event) WHERE endTime IS NOT NULL;
  END;
CREATE TRIGGER memberDates_end AFTER DELETE ON eventMembers BEGIN
    DELETE FROM memberDates WHERE user = OLD.user AND event = OLD.event
      AND time IN (SELECT startTime FROM events WHERE idCode = OLD.event
        UNION SELECT endTime FROM events WHERE idCode = OLD.event);
  END;
CREATE TRIGGER memberDates_move AFTER UPDATE OF startTime, endTime ON events BEGIN
    DELETE FROM memberDates WHERE event = OLD.idCode AND time IN (OLD.startTime, OLD.endTime)
      AND user IN (SELECT user FROM eventMembers WHERE event = OLD.idCode);
    INSERT INTO memberDates 
  SELECT user, startTime, event FROM (SELECT * FROM eventMembers JOIN events ON events.idCode = event WHERE event = NEW.idCode) WHERE startTime IS NOT NULL
  UNION SELECT user, endTime, event FROM (SELECT * FROM eventMembers JOIN events ON events.idCode = event WHERE event = NEW.idCode) WHERE endTime IS NOT NULL;
  END;
CREATE INDEX events_repeating ON events (idCode) WHERE repeatRule IS NOT NULL;
CREATE TRIGGER schedules_go AFTER DELETE ON contentLinks BEGIN
    DELETE FROM schedules WHERE link = OLD.idCode;
  END;
CREATE UNIQUE INDEX storedFiles_by_public_name ON storedFiles (publicName);
CREATE INDEX storedFiles_by_address ON storedFiles (address);
CREATE TRIGGER assistants_go AFTER DELETE ON eventMembers BEGIN
    DELETE FROM topicMembers WHERE user = OLD.user
      AND topic = (SELECT idCode FROM topics WHERE pair = OLD.event || ' ' || OLD.user);
  END;
CREATE TRIGGER approvals_go AFTER DELETE ON contentLinks BEGIN
    DELETE FROM approvals WHERE content = OLD.content;
    DELETE FROM approveNodes WHERE content = OLD.content;
    DELETE FROM approveLogs WHERE content = OLD.content;
  END;
CREATE TRIGGER auditPeople_go AFTER DELETE ON contentLinks BEGIN
    DELETE FROM auditPeople WHERE audit = OLD.content;
  END;
CREATE TRIGGER comments_add_files AFTER INSERT ON comments WHEN instr(NEW.data, '"attachments":[{')
    BEGIN INSERT INTO filePlaces SELECT DISTINCT json_extract(node.value, '$.idCode') AS file, NEW.idCode
      FROM json_tree(NEW.data) AS node WHERE node.type = 'object' AND node.path LIKE '%.attachments' AND file IS NOT NULL
        AND NOT EXISTS (SELECT 1 FROM filePlaces AS known WHERE known.file = json_extract(node.value, '$.idCode')
          AND known.holder = NEW.idCode); END;
CREATE TRIGGER comments_save_files AFTER UPDATE OF data ON comments WHEN instr(NEW.data, '"attachments":[{')
    BEGIN INSERT INTO filePlaces SELECT DISTINCT json_extract(node.value, '$.idCode') AS file, NEW.idCode
      FROM json_tree(NEW.data) AS node WHERE node.type = 'object' AND node.path LIKE '%.attachments' AND file IS NOT NULL
        AND NOT EXISTS (SELECT 1 FROM filePlaces AS known WHERE known.file = json_extract(node.value, '$.idCode')
          AND known.holder = NEW.idCode); END;
CREATE TRIGGER comments_leave_files AFTER DELETE ON comments WHEN instr(OLD.data, '"attachments":[{')
    BEGIN INSERT INTO filesLeft SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM filesLeft); END;
CREATE TRIGGER comments_lose_files AFTER UPDATE OF data ON comments WHEN instr(OLD.data, '"attachments":[{') AND coalesce(json_array_length(OLD.data, '$.attachments'), 0) > coalesce(json_array_length(NEW.data, '$.attachments'), 0)
    BEGIN INSERT INTO filesLeft SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM filesLeft); END;
CREATE INDEX comments_with_pictures ON comments (idCode) WHERE instr(data, ';base64,');
CREATE TRIGGER financeEntries_add_files AFTER INSERT ON financeEntries WHEN instr(NEW.data, '"attachments":[{')
    BEGIN INSERT INTO filePlaces SELECT DISTINCT json_extract(node.value, '$.idCode') AS file, NEW.idCode
      FROM json_tree(NEW.data) AS node WHERE node.type = 'object' AND node.path LIKE '%.attachments' AND file IS NOT NULL
        AND NOT EXISTS (SELECT 1 FROM filePlaces AS known WHERE known.file = json_extract(node.value, '$.idCode')
          AND known.holder = NEW.idCode); END;
CREATE TRIGGER financeEntries_save_files AFTER UPDATE OF data ON financeEntries WHEN instr(NEW.data, '"attachments":[{')
    BEGIN INSERT INTO filePlaces SELECT DISTINCT json_extract(node.value, '$.idCode') AS file, NEW.idCode
      FROM json_tree(NEW.data) AS node WHERE node.type = 'object' AND node.path LIKE '%.attachments' AND file IS NOT NULL
        AND NOT EXISTS (SELECT 1 FROM filePlaces AS known WHERE known.file = json_extract(node.value, '$.idCode')
          AND known.holder = NEW.idCode); END;
CREATE TRIGGER financeEntries_leave_files AFTER DELETE ON financeEntries WHEN instr(OLD.data, '"attachments":[{')
    BEGIN INSERT INTO filesLeft SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM filesLeft); END;
CREATE TRIGGER financeEntries_lose_files AFTER UPDATE OF data ON financeEntries WHEN instr(OLD.data, '"attachments":[{') AND coalesce(json_array_length(OLD.data, '$.attachments'), 0) > coalesce(json_array_length(NEW.data, '$.attachments'), 0)
    BEGIN INSERT INTO filesLeft SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM filesLeft); END;
CREATE INDEX financeEntries_with_pictures ON financeEntries (idCode) WHERE instr(data, ';base64,');
CREATE TRIGGER finance_goes AFTER DELETE ON contentLinks BEGIN
    DELETE FROM financeEntries WHERE content = OLD.content;
    DELETE FROM financeRefers WHERE OLD.content IN (content, referTo);
  END;
CREATE TRIGGER voteRecords_go AFTER DELETE ON contentLinks BEGIN
    DELETE FROM voteRecords WHERE vote = OLD.content;
  END;
CREATE TRIGGER workload_goes AFTER DELETE ON contentLinks BEGIN
    DELETE FROM workloadReports WHERE workload = OLD.content;
    DELETE FROM workloadDone WHERE workload = OLD.content;
  END;
CREATE TRIGGER feedbacks_add_files AFTER INSERT ON feedbacks WHEN instr(NEW.data, '"attachments":[{')
    BEGIN INSERT INTO filePlaces SELECT DISTINCT json_extract(node.value, '$.idCode') AS file, NEW.idCode
      FROM json_tree(NEW.data) AS node WHERE node.type = 'object' AND node.path LIKE '%.attachments' AND file IS NOT NULL
        AND NOT EXISTS (SELECT 1 FROM filePlaces AS known WHERE known.file = json_extract(node.value, '$.idCode')
          AND known.holder = NEW.idCode); END;
CREATE TRIGGER feedbacks_save_files AFTER UPDATE OF data ON feedbacks WHEN instr(NEW.data, '"attachments":[{')
    BEGIN INSERT INTO filePlaces SELECT DISTINCT json_extract(node.value, '$.idCode') AS file, NEW.idCode
      FROM json_tree(NEW.data) AS node WHERE node.type = 'object' AND node.path LIKE '%.attachments' AND file IS NOT NULL
        AND NOT EXISTS (SELECT 1 FROM filePlaces AS known WHERE known.file = json_extract(node.value, '$.idCode')
          AND known.holder = NEW.idCode); END;
CREATE TRIGGER feedbacks_leave_files AFTER DELETE ON feedbacks WHEN instr(OLD.data, '"attachments":[{')
    BEGIN INSERT INTO filesLeft SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM filesLeft); END;
CREATE TRIGGER feedbacks_lose_files AFTER UPDATE OF data ON feedbacks WHEN instr(OLD.data, '"attachments":[{') AND coalesce(json_array_length(OLD.data, '$.attachments'), 0) > coalesce(json_array_length(NEW.data, '$.attachments'), 0)
    BEGIN INSERT INTO filesLeft SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM filesLeft); END;
CREATE INDEX feedbacks_with_pictures ON feedbacks (idCode) WHERE instr(data, ';base64,');
CREATE TRIGGER events_add_files AFTER INSERT ON events WHEN instr(NEW.more, '"attachments":[{')
    BEGIN INSERT INTO filePlaces SELECT DISTINCT json_extract(node.value, '$.idCode') AS file, NEW.titleContent
      FROM json_tree(NEW.more) AS node WHERE node.type = 'object' AND node.path LIKE '%.attachments' AND file IS NOT NULL
        AND NOT EXISTS (SELECT 1 FROM filePlaces AS known WHERE known.file = json_extract(node.value, '$.idCode')
          AND known.holder = NEW.titleContent); END;
CREATE TRIGGER events_save_files AFTER UPDATE OF more ON events WHEN instr(NEW.more, '"attachments":[{')
    BEGIN INSERT INTO filePlaces SELECT DISTINCT json_extract(node.value, '$.idCode') AS file, NEW.titleContent
      FROM json_tree(NEW.more) AS node WHERE node.type = 'object' AND node.path LIKE '%.attachments' AND file IS NOT NULL
        AND NOT EXISTS (SELECT 1 FROM filePlaces AS known WHERE known.file = json_extract(node.value, '$.idCode')
          AND known.holder = NEW.titleContent); END;
CREATE TRIGGER events_leave_files AFTER DELETE ON events WHEN instr(OLD.more, '"attachments":[{')
    BEGIN INSERT INTO filesLeft SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM filesLeft); END;
CREATE TRIGGER events_lose_files AFTER UPDATE OF more ON events WHEN instr(OLD.more, '"attachments":[{') AND coalesce(json_array_length(OLD.more, '$.attachments'), 0) > coalesce(json_array_length(NEW.more, '$.attachments'), 0)
    BEGIN INSERT INTO filesLeft SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM filesLeft); END;
CREATE INDEX events_with_pictures ON events (titleContent) WHERE instr(more, ';base64,');
CREATE TRIGGER contentLinks_add_files AFTER INSERT ON contentLinks WHEN instr(NEW.data, '"attachments":[{')
    BEGIN INSERT INTO filePlaces SELECT DISTINCT json_extract(node.value, '$.idCode') AS file, NEW.content
      FROM json_tree(NEW.data) AS node WHERE node.type = 'object' AND node.path LIKE '%.attachments' AND file IS NOT NULL
        AND NOT EXISTS (SELECT 1 FROM filePlaces AS known WHERE known.file = json_extract(node.value, '$.idCode')
          AND known.holder = NEW.content); END;
CREATE TRIGGER contentLinks_save_files AFTER UPDATE OF data ON contentLinks WHEN instr(NEW.data, '"attachments":[{')
    BEGIN INSERT INTO filePlaces SELECT DISTINCT json_extract(node.value, '$.idCode') AS file, NEW.content
      FROM json_tree(NEW.data) AS node WHERE node.type = 'object' AND node.path LIKE '%.attachments' AND file IS NOT NULL
        AND NOT EXISTS (SELECT 1 FROM filePlaces AS known WHERE known.file = json_extract(node.value, '$.idCode')
          AND known.holder = NEW.content); END;
CREATE TRIGGER contentLinks_leave_files AFTER DELETE ON contentLinks WHEN instr(OLD.data, '"attachments":[{')
    BEGIN INSERT INTO filesLeft SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM filesLeft); END;
CREATE TRIGGER contentLinks_lose_files AFTER UPDATE OF data ON contentLinks WHEN instr(OLD.data, '"attachments":[{') AND coalesce(json_array_length(OLD.data, '$.attachments'), 0) > coalesce(json_array_length(NEW.data, '$.attachments'), 0)
    BEGIN INSERT INTO filesLeft SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM filesLeft); END;
CREATE INDEX contentLinks_with_pictures ON contentLinks (content) WHERE instr(data, ';base64,');
CREATE TRIGGER listItems_add_files AFTER INSERT ON listItems WHEN instr(NEW.data, '"attachments":[{')
    BEGIN INSERT INTO filePlaces SELECT DISTINCT json_extract(node.value, '$.idCode') AS file, NEW.idCode
      FROM json_tree(NEW.data) AS node WHERE node.type = 'object' AND node.path LIKE '%.attachments' AND file IS NOT NULL
        AND NOT EXISTS (SELECT 1 FROM filePlaces AS known WHERE known.file = json_extract(node.value, '$.idCode')
          AND known.holder = NEW.idCode); END;
CREATE TRIGGER listItems_save_files AFTER UPDATE OF data ON listItems WHEN instr(NEW.data, '"attachments":[{')
    BEGIN INSERT INTO filePlaces SELECT DISTINCT json_extract(node.value, '$.idCode') AS file, NEW.idCode
      FROM json_tree(NEW.data) AS node WHERE node.type = 'object' AND node.path LIKE '%.attachments' AND file IS NOT NULL
        AND NOT EXISTS (SELECT 1 FROM filePlaces AS known WHERE known.file = json_extract(node.value, '$.idCode')
          AND known.holder = NEW.idCode); END;
CREATE TRIGGER listItems_leave_files AFTER DELETE ON listItems WHEN instr(OLD.data, '"attachments":[{')
    BEGIN INSERT INTO filesLeft SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM filesLeft); END;
CREATE TRIGGER listItems_lose_files AFTER UPDATE OF data ON listItems WHEN instr(OLD.data, '"attachments":[{') AND coalesce(json_array_length(OLD.data, '$.attachments'), 0) > coalesce(json_array_length(NEW.data, '$.attachments'), 0)
    BEGIN INSERT INTO filesLeft SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM filesLeft); END;
CREATE INDEX listItems_with_pictures ON listItems (idCode) WHERE instr(data, ';base64,');
CREATE TRIGGER flowSteps_of_event AFTER DELETE ON events
    BEGIN
      DELETE FROM flowLogs WHERE step IN (SELECT id FROM flowSteps WHERE event = OLD.idCode);
      DELETE FROM flowSteps WHERE event = OLD.idCode;
    END;
CREATE TRIGGER templateEditors_end AFTER UPDATE ON teamMembers WHEN NEW.left = 1 OR NEW.leader = 0 BEGIN
    DELETE FROM eventMembers WHERE user = NEW.user AND event IN (
      SELECT editingVersion FROM templateInfos WHERE tenant = NEW.team
      UNION ALL SELECT idCode FROM events WHERE OLD.leader = 1 AND root IN (
        SELECT editingVersion FROM templateInfos WHERE tenant = NEW.team));
  END;
CREATE TRIGGER templateInfos_add_files AFTER INSERT ON templateInfos WHEN instr(NEW.data, '"attachments":[{')
    BEGIN INSERT INTO filePlaces SELECT DISTINCT json_extract(node.value, '$.idCode') AS file, NEW.idCode
      FROM json_tree(NEW.data) AS node WHERE node.type = 'object' AND node.path LIKE '%.attachments' AND file IS NOT NULL
        AND NOT EXISTS (SELECT 1 FROM filePlaces AS known WHERE known.file = json_extract(node.value, '$.idCode')
          AND known.holder = NEW.idCode); END;
CREATE TRIGGER templateInfos_save_files AFTER UPDATE OF data ON templateInfos WHEN instr(NEW.data, '"attachments":[{')
    BEGIN INSERT INTO filePlaces SELECT DISTINCT json_extract(node.value, '$.idCode') AS file, NEW.idCode
      FROM json_tree(NEW.data) AS node WHERE node.type = 'object' AND node.path LIKE '%.attachments' AND file IS NOT NULL
        AND NOT EXISTS (SELECT 1 FROM filePlaces AS known WHERE known.file = json_extract(node.value, '$.idCode')
          AND known.holder = NEW.idCode); END;
CREATE TRIGGER templateInfos_leave_files AFTER DELETE ON templateInfos WHEN instr(OLD.data, '"attachments":[{')
    BEGIN INSERT INTO filesLeft SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM filesLeft); END;
CREATE TRIGGER templateInfos_lose_files AFTER UPDATE OF data ON templateInfos WHEN instr(OLD.data, '"attachments":[{') AND coalesce(json_array_length(OLD.data, '$.attachments'), 0) > coalesce(json_array_length(NEW.data, '$.attachments'), 0)
    BEGIN INSERT INTO filesLeft SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM filesLeft); END;
CREATE INDEX templateInfos_with_pictures ON templateInfos (idCode) WHERE instr(data, ';base64,');

INSERT INTO users (idCode, phone, name, imId) VALUES ('user@1', '13800000001', '周敏', 'im1'), ('user@2', '13800000002', '李晓明', 'im2');
INSERT INTO events (idCode, purpose, title, tenant, creator, createTime, changedAt, changedBy, titleContent) VALUES
  ('event@1', 'kelbo.base.purpose.Task', '验收', 'team@1', 'user@1', 1000, 2000, 'user@2', 'title@1'),
  ('event@2', 'kelbo.base.purpose.Task', '交付', 'team@1', 'user@1', 1000, 1000, 'user@1', 'title@2');
DELETE FROM events WHERE idCode = 'event@1';
INSERT INTO events (idCode, purpose, title, tenant, creator, createTime, changedAt, changedBy, titleContent) VALUES
  ('event@3', 'kelbo.base.purpose.Task', '归档', 'team@1', 'user@1', 3000, 4000, 'user@2', 'title@3');
INSERT INTO eventMembers (idCode, event, user, owner) VALUES ('member@1', 'event@3', 'user@1', 1);
INSERT INTO schedules (idCode, user, event, title) VALUES ('schedule@1', 'user@1', 'event@3', '归档');
INSERT INTO messages (idCode, topic, creator, createTime, content) VALUES
  ('message@1', 'topic@1', 'user@1', 1000, '你好'), ('message@2', 'topic@1', 'user@1', 1000, '再见');
DELETE FROM messages WHERE idCode = 'message@2';
