// custom.h: entities of kinds that we do not know. They are kept for the program that does.
#pragma once

#include "database/entity.h"

class QmDbCustom : public QmDbEntity {
public:
    QmDbCustom(QmDbBlock* block, uint64_t id) : QmDbEntity(block, EntCustom, id) {}

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    /// Only the program that knows it could make another one.
    QmDbEntity* CloneTo(QmDbBlock&) const override { return nullptr; }
    void SetFileCode(uint16_t code) override { file_code = code; }

    /// What the file called it; we save it as custom.
    uint16_t file_code = EntCustom;

private:
    std::vector<uint8_t> data;
};
